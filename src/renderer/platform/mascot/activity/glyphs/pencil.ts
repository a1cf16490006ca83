import { clamp } from '../../../../../foundation/clamp.ts';
import { designHalf } from '../../design/space.ts';
import type { Vec2 } from '../../geometry/vectors.ts';
import type { GlyphPart } from '../../model.ts';
import { SvgPathBuilder } from '../../svg/pathBuilder.ts';
import { smoothPath } from '../smoothPath.ts';
import { easeAmount, type Glyph } from './glyph.ts';
import { inkTrail, type PencilPose, pencilPose } from './pencilMotion.ts';

/** From the pencil's middle to its tip. */
const tipLength = 68;
const halfWidth = 19;

/** Upright, tip down, in three pieces with gaps between them: rubber, shaft and point. */
const outline = (() => {
  const at = (x: number, y: number): [number, number] => [designHalf + x, designHalf + y];
  const piece = (corners: readonly (readonly [x: number, y: number, radius: number])[]) => {
    const path = new SvgPathBuilder();
    corners.forEach(([x, y, radius], index) => {
      const [beforeX, beforeY] = corners.at(index - 1) ?? [x, y];
      const [afterX, afterY] = corners[(index + 1) % corners.length] ?? [x, y];
      path.corner(at(beforeX, beforeY), at(x, y), at(afterX, afterY), radius);
    });
    return path.close();
  };
  const w = halfWidth;
  return [
    piece([
      [-w, -84, 11],
      [w, -84, 11],
      [w, -62, 3],
      [-w, -62, 3],
    ]),
    piece([
      [-w, -55, 3],
      [w, -55, 3],
      [w, 22, 3],
      [-w, 22, 3],
    ]),
    piece([
      [-w, 29, 3],
      [w, 29, 3],
      [0, tipLength + 4, 9],
    ]),
  ].join('');
})();

/** The pencil's middle while its tip writes. */
function middleOf({ x, y, rotation, wiggle }: PencilPose): Vec2 {
  const angle = ((rotation - 90) * Math.PI) / 180;
  return [x + tipLength * Math.cos(angle), y + 0.15 * wiggle + tipLength * Math.sin(angle)];
}

/** The Bot turns into a pencil and writes. */
export const pencil: Glyph = {
  // The ball vanishes behind the shaft that grows out of it.
  core({ stateTime }) {
    const [x, y] = middleOf(pencilPose(stateTime * 1000));
    return { x, y, radius: 8, opacity: 0 };
  },
  parts(amount, { stateTime }) {
    const timeMs = stateTime * 1000;
    const pose = pencilPose(timeMs);
    const { rotation } = pose;
    const [x, y] = middleOf(pose);
    const transform = [
      `translate(${(designHalf + x * amount).toFixed(1)} ${(designHalf + y * amount).toFixed(1)})`,
      `rotate(${(rotation * amount).toFixed(1)})`,
      `scale(${easeAmount(amount).toFixed(3)})`,
      `translate(${-designHalf} ${-designHalf})`,
    ].join(' ');
    const opacity = clamp(1.6 * amount - 0.3, 0, 1);
    const parts: GlyphPart[] = [{ type: 'shape', id: 'pencil.shaft', d: outline, transform, opacity }];
    const trail = inkTrail(timeMs);
    if (trail.length >= 2) {
      const d = smoothPath(trail.map(([inkX, inkY]) => [designHalf + inkX, designHalf + inkY]));
      parts.push({ type: 'stroke', id: 'pencil.ink', d, width: 6, opacity: clamp(1.2 * amount, 0, 1) });
    }
    return parts;
  },
};
