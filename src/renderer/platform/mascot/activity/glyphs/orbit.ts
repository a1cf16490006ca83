import { disc, easeAmount, type Glyph, phaseOf } from './glyph.ts';

const sizes = [19, 14, 9.5];
const distance = 84;

/** A small ball in the middle, chased around by three others. */
export const orbit: Glyph = {
  core: ({ stateTime }) => ({ x: 0, y: 0, radius: 36 + 1.5 * Math.sin(stateTime * 2.4) }),
  parts(amount, { stateTime }) {
    const e = easeAmount(amount);
    return sizes.map((size, index) => {
      const angle = phaseOf(stateTime, 1.7) * 2 * Math.PI - Math.PI / 2 - index * 0.62;
      return disc(`orbit.${index}`, {
        x: distance * e * Math.cos(angle),
        y: distance * e * Math.sin(angle),
        r: size * e,
        opacity: e * (1 - 0.22 * index),
      });
    });
  },
};
