import { disc, easeAmount, type Glyph } from './glyph.ts';

const places = [-2, -1, 1, 2];
const distance = 45;
const radius = 17;
const height = (place: number, seconds: number) => -30 * Math.sin(seconds * 5.2 - place * 0.95);

/** A row of dots that a wave runs through. */
export const wave: Glyph = {
  core: ({ stateTime }) => ({ x: 0, y: height(0, stateTime), radius }),
  parts(amount, { stateTime }) {
    const e = easeAmount(amount);
    return places.map((place) =>
      disc(`wave.${place}`, {
        x: place * distance * e,
        y: height(place, stateTime) * e,
        r: radius * e,
        opacity: e,
      }),
    );
  },
};
