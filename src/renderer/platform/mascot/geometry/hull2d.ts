import type { Vec2 } from './vectors.ts';

const bucketLoad = 4;
const worthThinning = 200;

/** Twelve directions, counter-clockwise. */
const compass = Array.from({ length: 12 }, (_, k): Vec2 => {
  const angle = (k / 12) * 2 * Math.PI;
  return [Math.cos(angle), Math.sin(angle)];
});

// Runs for every new pose: plain indices are much faster here than destructuring.
const isBefore = (a: Vec2, b: Vec2) => a[0] < b[0] || (a[0] === b[0] && a[1] < b[1]);

/** Sorts by x, then y. Points of an outline spread evenly, so a bucket holds few and sorts at once. */
function sortPoints(points: readonly Vec2[]): Vec2[] {
  let [least, most] = [Infinity, -Infinity];
  for (const point of points) {
    least = Math.min(least, point[0]);
    most = Math.max(most, point[0]);
  }
  const buckets = Array.from({ length: Math.ceil(points.length / bucketLoad) }, (): Vec2[] => []);
  const scale = most > least ? buckets.length / (most - least) : 0;
  for (const point of points) {
    const bucket = buckets[Math.min(buckets.length - 1, Math.floor((point[0] - least) * scale))];
    if (bucket) insertSorted(bucket, point);
  }
  return buckets.flat();
}

function insertSorted(bucket: Vec2[], point: Vec2): void {
  let place = bucket.length;
  for (let before = bucket[place - 1]; before && isBefore(point, before); before = bucket[place - 1]) {
    bucket[place] = before;
    place -= 1;
  }
  bucket[place] = point;
}

/** The convex outline around the points, counter-clockwise with y up and without points on straight edges. */
export function convexHull(points: readonly Vec2[]): Vec2[] {
  const finite = points.filter((point) => Number.isFinite(point[0]) && Number.isFinite(point[1]));
  const sorted = sortPoints(finite.length > worthThinning ? outerPoints(finite) : finite);
  if (sorted.length < 3) return sorted;
  const lower = chain(sorted);
  const upper = chain(sorted.reverse());
  return [...lower.slice(0, -1), ...upper.slice(0, -1)];
}

/** Leaves out what lies inside the hull's far corners: most points of a solid do, and sorting them takes time. */
function outerPoints(points: readonly Vec2[]): readonly Vec2[] {
  const corners = compass.map((direction) => farthestAlong(points, direction));
  const sides = corners.map(([ax, ay], index) => {
    const [bx, by] = corners[(index + 1) % corners.length] ?? [ax, ay];
    return { nx: by - ay, ny: ax - bx, offset: (by - ay) * ax + (ax - bx) * ay };
  });
  return points.filter((point) => {
    for (const { nx, ny, offset } of sides) if (nx * point[0] + ny * point[1] >= offset) return true;
    return false;
  });
}

function farthestAlong(points: readonly Vec2[], direction: Vec2): Vec2 {
  let best = direction;
  let most = -Infinity;
  for (const point of points) {
    const along = point[0] * direction[0] + point[1] * direction[1];
    if (along <= most) continue;
    best = point;
    most = along;
  }
  return best;
}

function chain(points: readonly Vec2[]): Vec2[] {
  const kept: Vec2[] = [];
  for (const point of points) {
    let last = kept[kept.length - 1];
    let before = kept[kept.length - 2];
    while (before && last && turn(before, last, point) <= 0) {
      kept.pop();
      last = before;
      before = kept[kept.length - 2];
    }
    kept.push(point);
  }
  return kept;
}

const turn = ([ax, ay]: Vec2, [bx, by]: Vec2, [cx, cy]: Vec2) =>
  (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
