import { clamp } from '../../../../../foundation/clamp.ts';
import { designHalf } from '../../design/space.ts';
import { SvgPathBuilder } from '../../svg/pathBuilder.ts';
import { easeAmount, type Glyph, phaseOf, pulse } from './glyph.ts';

const dotHeight = 74;

/** The stroke above the dot: a drop that narrows downward. */
const stroke = (() => {
  const [x, top, bottom] = [designHalf, designHalf - 94, designHalf + 32];
  return new SvgPathBuilder()
    .move(x, top)
    .curve(x + 20, top, x + 31, top + 15, x + 29, top + 36)
    .curve(x + 26, top + 66, x + 21, bottom - 34, x + 18, bottom - 14)
    .curve(x + 15, bottom + 4, x - 15, bottom + 4, x - 18, bottom - 14)
    .curve(x - 21, bottom - 34, x - 26, top + 66, x - 29, top + 36)
    .curve(x - 31, top + 15, x - 20, top, x, top)
    .close();
})();

/** Two quick hops, then a pause. */
const hop = (seconds: number) => {
  const phase = phaseOf(seconds, 2.2);
  return pulse(phase, 0.02, 0.16) + 0.5 * pulse(phase, 0.19, 0.12);
};

/** An exclamation mark that jumps for attention; the Bot is its dot. */
export const bang: Glyph = {
  core: ({ stateTime }) => ({ x: 0, y: dotHeight - 8 * hop(stateTime), radius: 23 }),
  parts(amount, { stateTime }) {
    const e = easeAmount(amount);
    const up = 18 * hop(stateTime);
    const lean = 5 * Math.sin(stateTime * 28) * hop(stateTime);
    const foot = designHalf + dotHeight;
    const transform = [
      `translate(${designHalf} ${(foot - up).toFixed(1)})`,
      `rotate(${lean.toFixed(1)})`,
      `scale(${e.toFixed(3)})`,
      `translate(${-designHalf} ${-foot})`,
    ].join(' ');
    return [
      { type: 'shape', id: 'bang.stroke', d: stroke, transform, opacity: clamp(1.6 * amount - 0.3, 0, 1) },
    ];
  },
};
