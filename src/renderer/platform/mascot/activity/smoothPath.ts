import { clamp } from '../../../../foundation/clamp.ts';
import type { Vec2 } from '../geometry/vectors.ts';

const text = (...values: number[]) => values.map((value) => `${Math.round(value * 10) / 10}`).join(' ');

/** An open path that bends softly through every point. */
export function smoothPath(points: readonly Vec2[]): string {
  const [first, second] = points;
  if (!first) return '';
  const start = `M${text(...first)}`;
  if (!second) return start;
  if (points.length === 2) return `${start}L${text(...second)}`;
  const at = (index: number): Vec2 => points[clamp(index, 0, points.length - 1)] ?? first;
  const curves = points.slice(1).map((end, index) => {
    const [before, from, after] = [at(index - 1), at(index), at(index + 2)];
    return `C${text(
      from[0] + (end[0] - before[0]) / 6,
      from[1] + (end[1] - before[1]) / 6,
      end[0] - (after[0] - from[0]) / 6,
      end[1] - (after[1] - from[1]) / 6,
      ...end,
    )}`;
  });
  return start + curves.join('');
}
