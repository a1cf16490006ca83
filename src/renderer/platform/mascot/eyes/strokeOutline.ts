import { centroidOf, type Loop } from '../geometry/polygons.ts';
import type { Vec2 } from '../geometry/vectors.ts';

const least = 0.000001;
const capSteps = 8;

/** How many points a round eye has. */
export const circlePointCount = 32;

const circle = Array.from({ length: circlePointCount }, (_, k): Vec2 => {
  const angle = (k / circlePointCount) * 2 * Math.PI;
  return [Math.cos(angle), Math.sin(angle)];
});

/** The outline of a stroke along drawn points. `tangents` tells where the line heads at each of them, if known. */
export function strokeOutline(points: readonly Vec2[], halfWidth: number, tangents?: readonly Vec2[]): Loop {
  const kept: Vec2[] = [];
  const headings: Vec2[] = [];
  points.forEach((point, index) => {
    const last = kept.at(-1);
    if (last && Math.hypot(point[0] - last[0], point[1] - last[1]) < least) return;
    kept.push(point);
    headings.push(tangents?.[index] ?? [0, 0]);
  });
  if (kept.length === 0 || halfWidth <= 0) return [];
  if (isBlob(kept, halfWidth)) return blobAround(kept, halfWidth);
  if (kept.length < 2) return [];

  const directions = kept.map((_, index) => unit(headings[index]) ?? chordAt(kept, index));
  const normals = consistent(directions.map(([x, y]): Vec2 => [-y, x]));
  const side = (sign: 1 | -1) =>
    kept.map(([x, y], index): Vec2 => {
      const [nx, ny] = normals[index] ?? [0, 0];
      return [x + sign * halfWidth * nx, y + sign * halfWidth * ny];
    });
  const [start, end] = [kept[0], kept.at(-1)];
  const [startNormal, endNormal] = [normals[0], normals.at(-1)];
  const [startHeading, endHeading] = [directions[0], directions.at(-1)];
  if (!start || !end || !startNormal || !endNormal || !startHeading || !endHeading) return [];
  return [
    ...side(1),
    ...cap(end, endNormal, endHeading, halfWidth),
    ...side(-1).reverse(),
    ...cap(start, negative(startNormal), negative(startHeading), halfWidth),
  ];
}

/** A stroke wider than it is long has no sides. */
function isBlob(points: readonly Vec2[], halfWidth: number): boolean {
  const [cx, cy] = centroidOf(points);
  return halfWidth > 1.05 * Math.max(...points.map(([x, y]) => Math.hypot(x - cx, y - cy)));
}

const blobAround = (points: readonly Vec2[], halfWidth: number): Vec2[] =>
  circle.map(([dx, dy]) => {
    const along = ([x, y]: Vec2) => x * dx + y * dy;
    const [x, y] = points.reduce((best, point) => (along(point) > along(best) ? point : best));
    return [x + halfWidth * dx, y + halfWidth * dy];
  });

const negative = ([x, y]: Vec2): Vec2 => [-x, -y];

function unit(vector: Vec2 | undefined): Vec2 | undefined {
  if (!vector) return undefined;
  const length = Math.hypot(...vector);
  return length > least ? [vector[0] / length, vector[1] / length] : undefined;
}

function chordAt(points: readonly Vec2[], index: number): Vec2 {
  const [ax, ay] = points[index - 1] ?? points[index] ?? [0, 0];
  const [bx, by] = points[index + 1] ?? points[index] ?? [0, 0];
  return unit([bx - ax, by - ay]) ?? [1, 0];
}

/** Keeps every normal on the same side of the line as the one before it. */
function consistent(normals: readonly Vec2[]): Vec2[] {
  let before: Vec2 | undefined;
  return normals.map((normal) => {
    before = before && normal[0] * before[0] + normal[1] * before[1] < 0 ? negative(normal) : normal;
    return before;
  });
}

/** The round end of a stroke, between its two sides. */
const cap = ([x, y]: Vec2, normal: Vec2, heading: Vec2, halfWidth: number): Vec2[] =>
  Array.from({ length: capSteps - 1 }, (_, k): Vec2 => {
    const angle = ((k + 1) / capSteps) * Math.PI;
    const [cos, sin] = [halfWidth * Math.cos(angle), halfWidth * Math.sin(angle)];
    return [x + cos * normal[0] + sin * heading[0], y + cos * normal[1] + sin * heading[1]];
  });
