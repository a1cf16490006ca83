import { disc, easeAmount, type Glyph, phaseOf, pulse } from './glyph.ts';

const count = 5;
const cycle = 2;
const goldenAngle = Math.PI * (3 - Math.sqrt(5));

/** Crumbs come from all around and are taken in. */
export const gather: Glyph = {
  core: ({ stateTime }) => ({
    x: 0,
    y: 0,
    radius: 38 + 5 * pulse(phaseOf(stateTime, cycle / count), 0, 0.7),
  }),
  parts(amount, { stateTime }) {
    const e = easeAmount(amount);
    return Array.from({ length: count }, (_, index) => {
      const time = stateTime / cycle + index / count;
      const phase = phaseOf(time, 1);
      // Each round a crumb comes from somewhere else.
      const angle = (Math.floor(time) * count + index * 2) * goldenAngle + 1.1 * phase;
      const distance = 108 * (1 - phase ** 2.2);
      return disc(`gather.${index}`, {
        x: distance * Math.cos(angle),
        y: distance * Math.sin(angle),
        r: (9 + 7 * phase) * e,
        opacity: e * Math.min(1, 4 * phase),
      });
    });
  },
};
