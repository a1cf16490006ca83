import type { GlyphPart } from '../../model.ts';
import { disc, easeAmount, easeOut, type Glyph, passed, phaseOf, pulse, ring } from './glyph.ts';

const cycleMs = 1500;
const direction = { x: 0.74, y: -0.62 };
const reach = 108;

const along = (distance: number) => ({ x: direction.x * distance, y: direction.y * distance });
/** Sets off slowly, then shoots away. */
const flight = (share: number) => share ** 2 * (0.4 + 0.6 * share);

/** The ball flings a packet away and feels the kick. */
export const send: Glyph = {
  zoom: 1.3,
  core({ stateTime }) {
    const phase = phaseOf(stateTime * 1000, cycleMs);
    return { ...along(-9 * pulse(phase, 0.1, 0.3)), radius: 28 - 3 * pulse(phase, 0.14, 0.3) };
  },
  parts(amount, { stateTime }) {
    const e = easeAmount(amount);
    const phase = phaseOf(stateTime * 1000, cycleMs);
    const parts: GlyphPart[] = [];
    const share = passed(phase, 0.18, 0.55);
    if (share > 0 && share < 1) {
      const q = flight(share);
      parts.push(
        disc('send.packet', { ...along(reach * q), r: 10 * (1 - 0.55 * q) * e, opacity: e * (1 - q * q) }),
      );
    }
    const late = passed(phase, 0.26, 0.55);
    if (share > 0 && late > 0 && late < 1) {
      const q = flight(late);
      parts.push(
        disc('send.streak', { ...along(reach * q), r: 5 * (1 - 0.6 * q) * e, opacity: e * 0.3 * (1 - q) }),
      );
    }
    const launch = passed(phase, 0.18, 0.3);
    if (launch > 0 && launch < 1) {
      const fading = 1 - launch;
      parts.push(
        ring('send.launch', { r: 20 + 34 * easeOut(launch), width: 2.8 * fading, opacity: e * fading * 0.8 }),
      );
    }
    return parts;
  },
};
