import { toBody, designHalf } from '../design/space.ts';
import { boundsOf, distanceToLoop, isInside, type Loop } from '../geometry/polygons.ts';
import { mix, type Vec2 } from '../geometry/vectors.ts';
import type { Ball } from '../model.ts';

const gridCount = 80;
const pillStations = 15;

/** The largest balls that fit into an outline in design space, and no ball inside another. */
export function inscribedBalls(outline: Loop): Ball[] {
  const { left, right, top, bottom } = boundsOf(outline);
  const cell = Math.max(right - left, bottom - top) / gridCount;
  const candidates: { x: number; y: number; r: number }[] = [];
  for (let y = top + cell / 2; y < bottom; y += cell) {
    for (let x = left + cell / 2; x < right; x += cell) {
      if (!isInside([x, y], outline)) continue;
      const r = clearance([x, y], outline);
      if (r > cell) candidates.push({ x, y, r });
    }
  }
  candidates.sort((a, b) => b.r - a.r);
  const taken: typeof candidates = [];
  for (const ball of candidates) {
    const isCovered = taken.some(
      (other) => (ball.x - other.x) ** 2 + (ball.y - other.y) ** 2 <= (other.r + 0.25 * cell - ball.r) ** 2,
    );
    if (!isCovered) taken.push(ball);
  }
  return taken.map(({ x, y, r }) => ({ center: [...toBody([x, y]), 0], radius: r / designHalf }));
}

function clearance([x, y]: Vec2, outline: Loop): number {
  let least = Infinity;
  for (const point of outline) least = Math.min(least, (point[0] - x) ** 2 + (point[1] - y) ** 2);
  return Math.sqrt(least);
}

/** Balls threaded on a long outline's middle line, in body units. The line may bend. */
export function pillBalls(outline: Loop, axis: 'x' | 'y'): Ball[] {
  const along = (point: Vec2) => (axis === 'x' ? point : ([point[1], point[0]] as const));
  const turned = outline.map(along);
  const { left, right } = boundsOf(turned);
  // Across a bent body the largest ball sits off the middle: halve in on where there is most room.
  const ballAt = (x: number) => {
    let { top: low, bottom: high } = boundsOf(crossings(turned, x));
    for (let round = 0; round < 16; round++) {
      const third = (high - low) / 3;
      if (distanceToLoop([x, low + third], turned) < distanceToLoop([x, high - third], turned)) low += third;
      else high -= third;
    }
    const point: Vec2 = [x, (low + high) / 2];
    return { point, radius: distanceToLoop(point, turned) };
  };
  // The outermost balls touch the outline's ends.
  const endBall = (end: number, inward: 1 | -1) => {
    let distance = (right - left) / 2;
    for (let round = 0; round < 20; round++)
      distance = mix(distance, ballAt(end + inward * distance).radius, 0.5);
    return end + inward * distance;
  };
  const [from, to] = [endBall(left, 1), endBall(right, -1)];
  return Array.from({ length: pillStations }, (_, k): Ball => {
    const { point, radius } = ballAt(mix(from, to, k / (pillStations - 1)));
    const [x, y] = along(point);
    return { center: [x, y, 0], radius };
  });
}

function* crossings(loop: Loop, x: number): Generator<Vec2> {
  let from = loop.at(-1);
  for (const to of loop) {
    if (from && from[0] > x !== to[0] > x) {
      yield [x, from[1] + ((x - from[0]) / (to[0] - from[0])) * (to[1] - from[1])];
    }
    from = to;
  }
}
