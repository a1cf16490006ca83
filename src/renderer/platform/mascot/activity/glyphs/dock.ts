import { smoothStep } from '../../geometry/vectors.ts';
import { easeAmount, easeOut, type Glyph, passed, phaseOf, ring } from './glyph.ts';

const cycle = 2.8;
const height = 66;
/** The open top of the dock, as a share of its ring. */
const opening = 0.3;

/** How high above its dock the ball is, from 1 to 0. */
function lift(phase: number): number {
  const down = smoothStep(phase, 0.1, 0.34);
  const bounce = 0.12 * Math.sin(Math.PI * passed(phase, 0.34, 0.14));
  return 1 - down + bounce + smoothStep(phase, 0.78, 1);
}

/** The ball settles into an open ring, rests, and rises again. */
export const dock: Glyph = {
  core: ({ stateTime }) => ({ x: 0, y: 14 - height * lift(phaseOf(stateTime, cycle)), radius: 36 }),
  parts(amount, { stateTime }) {
    const e = easeAmount(amount);
    const landed = passed(phaseOf(stateTime, cycle), 0.32, 0.34);
    const arc = { fraction: 1 - opening, startDeg: 360 * (opening / 2) - 90 };
    const shape = { y: 14, width: 15 * e, opacity: e, arc };
    return [
      ring('dock.ring', { ...shape, r: 68 * (0.7 + 0.3 * e) }),
      ring('dock.echo', {
        ...shape,
        r: 68 + 30 * easeOut(landed),
        width: 8 * (1 - landed) * e,
        opacity: landed > 0 ? e * 0.6 * (1 - landed) : 0,
      }),
    ];
  },
};
