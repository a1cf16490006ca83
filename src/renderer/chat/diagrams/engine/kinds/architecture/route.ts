import { between, type Point, pairsOf, step, unitVector } from '../../geometry.ts';
import { coordinates, lineThrough } from '../../svgWriter.ts';

const STUB = 16;
const CORNER = 8;

export interface Port {
  point: Point;
  outwards: Point;
}

const along = (from: Point, to: Point, direction: Point) =>
  (to.x - from.x) * direction.x + (to.y - from.y) * direction.y;

/** From port to port in right angles, with as few corners as possible. */
export function routeBetween(from: Port, to: Port): Point[] {
  const [a, b] = [from.point, to.point];
  const leavesSideways = from.outwards.x !== 0;
  const corner = leavesSideways ? { x: b.x, y: a.y } : { x: a.x, y: b.y };
  const isOpposite = from.outwards.x === -to.outwards.x && from.outwards.y === -to.outwards.y;
  if (isOpposite && along(a, b, from.outwards) > 0) {
    if (leavesSideways ? a.y === b.y : a.x === b.x) return [a, b];
    const middle = between(a, b, 0.5);
    return leavesSideways
      ? [a, { x: middle.x, y: a.y }, { x: middle.x, y: b.y }, b]
      : [a, { x: a.x, y: middle.y }, { x: b.x, y: middle.y }, b];
  }
  const isTurned = from.outwards.x * to.outwards.x + from.outwards.y * to.outwards.y === 0;
  if (isTurned && along(a, corner, from.outwards) >= 0 && along(b, corner, to.outwards) >= 0)
    return [a, corner, b];
  const [start, end] = [step(a, from.outwards, STUB), step(b, to.outwards, STUB)];
  return [a, start, leavesSideways ? { x: start.x, y: end.y } : { x: end.x, y: start.y }, end, b];
}

export function roundedPath(points: readonly Point[]): string {
  const bends = pairsOf(pairsOf(points)).map(([[before, corner], [, after]]) => {
    const reach = (other: Point) => Math.min(CORNER, Math.hypot(other.x - corner.x, other.y - corner.y) / 2);
    const [start, end] = [before, after].map((other) =>
      step(corner, unitVector(corner, other), reach(other)),
    );
    return coordinates`L${start ?? corner}Q${corner} ${end ?? corner}`;
  });
  const [first = { x: 0, y: 0 }, last = first] = [points[0], points.at(-1)];
  return lineThrough(first) + bends.join('') + coordinates`L${last}`;
}
