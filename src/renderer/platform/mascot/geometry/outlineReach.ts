import { edgesOf, type Loop } from './polygons.ts';
import { shortTurn, type Vec2 } from './vectors.ts';

const bucketCount = 128;
const fullTurn = 2 * Math.PI;
const bucketOf = (angle: number) => Math.floor((angle / fullTurn) * bucketCount);
const wrapped = (bucket: number) => ((bucket % bucketCount) + bucketCount) % bucketCount;

/** Gives how far closed outlines lie from a centre in any direction: 0 where none does. */
export function outlineReach(loops: readonly Loop[], [cx, cy]: Vec2): (angle: number) => number {
  const buckets = Array.from({ length: bucketCount }, (): (readonly [Vec2, Vec2])[] => []);
  for (const loop of loops) {
    for (const [[ax, ay], [bx, by]] of edgesOf(loop)) {
      const edge = [[ax - cx, ay - cy] as const, [bx - cx, by - cy] as const] as const;
      const from = Math.atan2(ay - cy, ax - cx);
      const to = from + shortTurn(from, Math.atan2(by - cy, bx - cx));
      // One bucket more on each side: a direction on the border must not miss the edge.
      const last = bucketOf(Math.max(from, to)) + 1;
      for (let bucket = bucketOf(Math.min(from, to)) - 1; bucket <= last; bucket++) {
        buckets[wrapped(bucket)]?.push(edge);
      }
    }
  }

  return (angle) => {
    const [dx, dy] = [Math.cos(angle), Math.sin(angle)];
    let reach = 0;
    for (const [a, b] of buckets[wrapped(bucketOf(angle))] ?? []) {
      const from = dx * a[1] - dy * a[0];
      const to = dx * b[1] - dy * b[0];
      if (from > 0 === to > 0) continue;
      const share = from / (from - to);
      reach = Math.max(reach, dx * (a[0] + (b[0] - a[0]) * share) + dy * (a[1] + (b[1] - a[1]) * share));
    }
    return reach;
  };
}
