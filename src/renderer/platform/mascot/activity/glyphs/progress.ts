import { smoothStep } from '../../geometry/vectors.ts';
import { easeAmount, type Glyph, phaseOf, ring } from './glyph.ts';

const radius = 88;
const width = 17;

/** An arc that runs round the ball, stretching and catching up with itself. */
export const progress: Glyph = {
  core: ({ stateTime }) => ({ x: 0, y: 0, radius: 46 + 2 * Math.sin(stateTime * 2.2) }),
  parts(amount, { stateTime }) {
    const e = easeAmount(amount);
    const phase = phaseOf(stateTime, 1.9);
    const [tail, head] = [smoothStep(phase, 0.42, 1), smoothStep(phase, 0, 0.62)];
    const arc = { fraction: 0.1 + 0.68 * (head - tail), startDeg: 360 * (phase + 0.68 * tail) - 90 };
    const r = radius * (0.6 + 0.4 * e);
    return [
      ring('progress.track', { r, width: width * e, opacity: 0.2 * e }),
      ring('progress.arc', { r, width: width * e, opacity: e, arc }),
    ];
  },
};
