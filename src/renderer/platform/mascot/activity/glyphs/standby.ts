import { easeAmount, type Glyph, ring } from './glyph.ts';

const breath = (seconds: number) => Math.sin((seconds * 2 * Math.PI) / 3.6);

/** A ball that breathes in a faint ring. */
export const standby: Glyph = {
  core: ({ stateTime }) => ({ x: 0, y: 0, radius: 40 + 4 * breath(stateTime) }),
  parts(amount, { stateTime }) {
    const e = easeAmount(amount);
    const wide = breath(stateTime - 0.3);
    return [
      ring('standby.ring', { r: (72 + 7 * wide) * e, width: 9 * e, opacity: e * (0.34 - 0.14 * wide) }),
    ];
  },
};
