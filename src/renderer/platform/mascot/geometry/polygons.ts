import { clamp } from '../../../../foundation/clamp.ts';
import type { Vec2 } from './vectors.ts';

/** A closed outline; the last point joins the first. */
export type Loop = readonly Vec2[];

export interface Bounds {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** `top` is the smallest y, wherever y points. */
export function boundsOf(points: Iterable<Vec2>): Bounds {
  const bounds = { left: Infinity, right: -Infinity, top: Infinity, bottom: -Infinity };
  for (const [x, y] of points) {
    bounds.left = Math.min(bounds.left, x);
    bounds.right = Math.max(bounds.right, x);
    bounds.top = Math.min(bounds.top, y);
    bounds.bottom = Math.max(bounds.bottom, y);
  }
  return bounds;
}

/** Every edge of a loop, the closing one included. */
export function* edgesOf(loop: Loop): Generator<readonly [from: Vec2, to: Vec2]> {
  let from = loop.at(-1);
  for (const to of loop) {
    if (from) yield [from, to];
    from = to;
  }
}

/** Positive when the loop runs counter-clockwise with y up. */
export function signedArea(loop: Loop): number {
  let twice = 0;
  for (const [[ax, ay], [bx, by]] of edgesOf(loop)) twice += ax * by - ay * bx;
  return twice / 2;
}

export function isInside([x, y]: Vec2, loop: Loop): boolean {
  let inside = false;
  let from = loop.at(-1);
  for (const to of loop) {
    if (
      from &&
      from[1] > y !== to[1] > y &&
      x < from[0] + ((y - from[1]) / (to[1] - from[1])) * (to[0] - from[0])
    ) {
      inside = !inside;
    }
    from = to;
  }
  return inside;
}

export function distanceToLoop([x, y]: Vec2, loop: Loop): number {
  let least = Infinity;
  let from = loop.at(-1);
  for (const to of loop) {
    if (from) {
      const dx = to[0] - from[0];
      const dy = to[1] - from[1];
      const px = x - from[0];
      const py = y - from[1];
      const share = clamp((px * dx + py * dy) / (dx * dx + dy * dy || 1), 0, 1);
      const qx = px - dx * share;
      const qy = py - dy * share;
      least = Math.min(least, qx * qx + qy * qy);
    }
    from = to;
  }
  return Math.sqrt(least);
}

/** The mean of the points. */
export function centroidOf(points: readonly Vec2[]): Vec2 {
  let [sumX, sumY] = [0, 0];
  for (const [x, y] of points) {
    sumX += x;
    sumY += y;
  }
  return [sumX / points.length, sumY / points.length];
}
