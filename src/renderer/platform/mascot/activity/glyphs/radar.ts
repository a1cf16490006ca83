import { easeAmount, easeOut, type Glyph, phaseOf, pulse, ring } from './glyph.ts';

const cycle = 2.4;

/** Rings run out from a ball that searches. */
export const radar: Glyph = {
  core: ({ stateTime }) => ({ x: 0, y: 0, radius: 30 + 4 * pulse(phaseOf(stateTime, cycle / 2), 0, 0.4) }),
  parts(amount, { stateTime }) {
    const e = easeAmount(amount);
    return [0, 1].map((index) => {
      const phase = phaseOf(stateTime + (index * cycle) / 2, cycle);
      return ring(`radar.${index}`, {
        r: 28 + 80 * easeOut(phase) * e,
        width: 13 * (1 - phase) + 2,
        opacity: e * (1 - phase) ** 1.4,
      });
    });
  },
};
