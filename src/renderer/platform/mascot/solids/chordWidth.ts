import { boundsOf, edgesOf, type Loop } from '../geometry/polygons.ts';
import type { Vec2 } from '../geometry/vectors.ts';

const bucketCount = 64;
const margin = 1e-6;

/** The width of an outline at a height; -Infinity beyond its ends. */
export function chordWidth(outline: Loop): (y: number) => number {
  const bounds = boundsOf(outline);
  const [top, bottom] = [bounds.top - margin, bounds.bottom + margin];
  const bucketOf = (y: number) =>
    Math.min(bucketCount - 1, Math.floor(((y - top) / (bottom - top)) * bucketCount));
  const buckets = Array.from({ length: bucketCount }, (): (readonly [Vec2, Vec2])[] => []);
  for (const edge of edgesOf(outline)) {
    const [[, ay], [, by]] = edge;
    for (let bucket = bucketOf(Math.min(ay, by)); bucket <= bucketOf(Math.max(ay, by)); bucket++) {
      buckets[bucket]?.push(edge);
    }
  }

  return (y) => {
    if (y < top || y > bottom) return -Infinity;
    let [least, most] = [Infinity, -Infinity];
    const cross = (x: number) => {
      least = Math.min(least, x);
      most = Math.max(most, x);
    };
    for (const [[ax, ay], [bx, by]] of buckets[bucketOf(y)] ?? []) {
      if (Math.abs(by - ay) <= margin) {
        if (Math.abs(y - ay) > margin) continue;
        cross(ax);
        cross(bx);
      } else if (y >= Math.min(ay, by) && y <= Math.max(ay, by)) {
        cross(ax + ((y - ay) / (by - ay)) * (bx - ax));
      }
    }
    return most - least;
  };
}
