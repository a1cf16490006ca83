import { toBody, designHalf } from '../design/space.ts';
import { boundsOf, distanceToLoop, type Loop } from '../geometry/polygons.ts';
import { mix, type Vec2 } from '../geometry/vectors.ts';
import type { Ball } from '../model.ts';

const gridCount = 80;
const pillStations = 15;

/** The largest balls that fit into an outline in design space, and no ball inside another. */
export function inscribedBalls(outline: Loop): Ball[] {
  const { left, right, top, bottom } = boundsOf(outline);
  const cell = Math.max(right - left, bottom - top) / gridCount;
  const candidates: { x: number; y: number; r: number }[] = [];
  const clearance = clearanceFrom(outline);
  const turned = outline.map(([x, y]): Vec2 => [y, x]);
  for (let y = top + cell / 2; y < bottom; y += cell) {
    const walls = Array.from(crossings(turned, y), ([, x]) => x);
    for (let x = left + cell / 2; x < right; x += cell) {
      if (walls.filter((wall) => x < wall).length % 2 === 0) continue;
      const r = clearance(x, y);
      if (r > cell) candidates.push({ x, y, r });
    }
  }
  candidates.sort((a, b) => b.r - a.r);
  const taken: typeof candidates = [];
  for (const ball of candidates) {
    const isCovered = taken.some((other) => {
      const dx = ball.x - other.x;
      const dy = ball.y - other.y;
      const room = other.r + 0.25 * cell - ball.r;
      return dx * dx + dy * dy <= room * room;
    });
    if (!isCovered) taken.push(ball);
  }
  return taken.map(({ x, y, r }) => ({ center: [...toBody([x, y]), 0], radius: r / designHalf }));
}

/** Called for thousands of points while a window opens, so it reads plain numbers. */
function clearanceFrom(outline: Loop): (x: number, y: number) => number {
  const flat = Float64Array.from(outline.flat());
  return (x, y) => {
    let least = Infinity;
    for (let at = 0; at < flat.length; at += 2) {
      const dx = flat[at]! - x;
      const dy = flat[at + 1]! - y;
      const squared = dx * dx + dy * dy;
      if (squared < least) least = squared;
    }
    return Math.sqrt(least);
  };
}

/** Balls threaded on a long outline's middle line, in body units. The line may bend. */
export function pillBalls(outline: Loop, axis: 'x' | 'y'): Ball[] {
  const along = (point: Vec2) => (axis === 'x' ? point : ([point[1], point[0]] as const));
  const turned = outline.map(along);
  const { left, right } = boundsOf(turned);
  // Across a bent body the largest ball sits off the middle: narrow down to where there is most room.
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
