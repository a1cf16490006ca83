import { disc, easeAmount, type Glyph, phaseOf, pulse } from './glyph.ts';

const distance = 72;
const radius = 25;

/** Each dot hops after the one on its left. */
const hop = (index: number, seconds: number) =>
  -30 * pulse(phaseOf(seconds, 1.25), 0.06 + index * 0.13, 0.42);

/** Three dots that hop in turn; the Bot is the middle one. */
export const dots: Glyph = {
  core: ({ stateTime }) => ({ x: 0, y: hop(1, stateTime), radius }),
  parts(amount, { stateTime }) {
    const e = easeAmount(amount);
    return [0, 2].map((index) =>
      disc(`dots.${index}`, {
        x: (index - 1) * distance * e,
        y: hop(index, stateTime) * e,
        r: radius * e,
        opacity: e,
      }),
    );
  },
};
