import { clamp } from '../../../../../foundation/clamp.ts';
import type { GlyphPart } from '../../model.ts';
import { disc, easeAmount, easeOut, type Glyph, passed, phaseOf, pulse, ring } from './glyph.ts';

const cycleMs = 1700;
const reach = 108;
const goldenAngle = Math.PI * (3 - Math.sqrt(5));

/** Packets drift in, each from another side, and the ball swallows them. */
export const receive: Glyph = {
  zoom: 1.3,
  core: ({ stateTime }) => ({
    x: 0,
    y: 0,
    radius: 28 + 4 * pulse(phaseOf(stateTime * 1000, cycleMs), 0.52, 0.3),
  }),
  parts(amount, { stateTime }) {
    const e = easeAmount(amount);
    const timeMs = stateTime * 1000;
    const phase = phaseOf(timeMs, cycleMs);
    const angle = Math.floor(timeMs / cycleMs) * goldenAngle - Math.PI / 4;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const parts: GlyphPart[] = [];
    const way = passed(phase, 0, 0.6);
    if (way < 1) {
      const near = easeOut(way);
      const out = reach * (1 - near);
      const aside = 18 * Math.sin(Math.PI * way) * (1 - 0.7 * near);
      parts.push(
        disc('receive.packet', {
          x: cos * out - sin * aside,
          y: sin * out + cos * aside,
          r: 3.5 + 6.5 * near,
          opacity: e * clamp(3.5 * way, 0, 1) * (0.3 + 0.7 * near),
        }),
      );
    }
    const absorb = passed(phase, 0.58, 0.32);
    if (absorb > 0 && absorb < 1) {
      const fading = 1 - absorb;
      parts.push(
        ring('receive.absorb', {
          r: 20 + 26 * easeOut(absorb),
          width: 2.8 * fading,
          opacity: e * fading * 0.8,
        }),
      );
    }
    return parts;
  },
};
