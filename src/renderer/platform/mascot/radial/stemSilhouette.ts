import { spriteUnit } from '../design/space.ts';
import { convexHull } from '../geometry/hull2d.ts';
import type { Loop } from '../geometry/polygons.ts';
import { type Rotation, rotate } from '../geometry/rotation.ts';
import { mix, type Vec2, type Vec3 } from '../geometry/vectors.ts';
import { stemRings } from './stem.ts';
import { rayHitsBody } from './visibility.ts';

/** What is seen of the stem: overlapping pieces of its side, and its cut end. */
export interface StemShape {
  side: readonly Loop[];
  tip: readonly Loop[];
}

export function stemSilhouette(rotation: Rotation, side: number, reaches: Float64Array): StemShape {
  const unit = spriteUnit(side);
  const place = ([x, y]: Vec3): Vec2 => [side / 2 + unit * x, side / 2 - unit * y];
  const isHidden = (point: Vec3) => rayHitsBody(rotation, reaches, point);
  const [root = [], ...others] = stemRings().map((ring) => ring.map((point) => rotate(rotation, point)));

  const pieces: Loop[] = [];
  let lower = root;
  for (const upper of others) {
    // A short stretch of the tube is convex: what is seen of it is the hull of its seen points.
    const seen = [...seenRing(lower, upper, isHidden), ...seenRing(upper, lower, isHidden)];
    const piece = convexHull(seen.map(place));
    if (piece.length > 2) pieces.push(piece);
    lower = upper;
  }
  const isTipInView = facesViewer(lower);
  const tip = isTipInView && !lower.every(isHidden) ? [convexHull(lower.map(place))] : [];
  return { side: pieces, tip };
}

/** A ring's seen points, and where the body's edge cuts the lines from its hidden ones to the next ring. */
function seenRing(
  ring: readonly Vec3[],
  beside: readonly Vec3[],
  isHidden: (point: Vec3) => boolean,
): Vec3[] {
  return ring.flatMap((point, k) => {
    if (!isHidden(point)) return [point];
    const other = beside[k];
    if (!other || isHidden(other)) return [];
    let [hidden, seen] = [0, 1];
    const at = (share: number): Vec3 => [
      mix(point[0], other[0], share),
      mix(point[1], other[1], share),
      mix(point[2], other[2], share),
    ];
    for (let round = 0; round < 8; round++) {
      const middle = (hidden + seen) / 2;
      if (isHidden(at(middle))) hidden = middle;
      else seen = middle;
    }
    return [at(seen)];
  });
}

/** Seen from the front, the tip's ring runs clockwise around its end. */
function facesViewer(ring: readonly Vec3[]): boolean {
  let twice = 0;
  let from = ring.at(-1);
  for (const to of ring) {
    if (from) twice += from[0] * to[1] - from[1] * to[0];
    from = to;
  }
  return twice < 0;
}
