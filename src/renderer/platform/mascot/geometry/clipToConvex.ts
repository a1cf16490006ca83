import type { Loop } from './polygons.ts';
import { mix, type Vec2 } from './vectors.ts';

/** Cuts a polygon along every edge of a convex one that runs counter-clockwise. */
export function clipToConvex(polygon: readonly Vec2[], hull: Loop): readonly Vec2[] {
  let kept = polygon;
  hull.forEach((a, index) => {
    const b = hull[(index + 1) % hull.length] ?? a;
    const leftOf = ([x, y]: Vec2) => (b[0] - a[0]) * (y - a[1]) - (b[1] - a[1]) * (x - a[0]);
    if (kept.length < 3) return;
    const next: Vec2[] = [];
    let from = kept.at(-1);
    for (const to of kept) {
      if (from) {
        const [start, end] = [leftOf(from), leftOf(to)];
        if (start >= 0 !== end >= 0) {
          const share = start / (start - end);
          next.push([mix(from[0], to[0], share), mix(from[1], to[1], share)]);
        }
        if (end >= 0) next.push(to);
      }
      from = to;
    }
    kept = next;
  });
  return kept;
}
