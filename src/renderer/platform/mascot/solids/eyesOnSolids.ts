import { clamp } from '../../../../foundation/clamp.ts';
import { boundsOf, centroidOf, type Loop } from '../geometry/polygons.ts';
import { normalize3, type Vec2 } from '../geometry/vectors.ts';
import type { Projection } from './projection.ts';

/** Flat eyes in body units, y up. */
export interface FlatEyes {
  loops: readonly Loop[];
  /** How far the eyes look down, as an angle. */
  shiftY: number;
}

/** How far a body stands out towards the viewer at a place of its front. */
export type Height = (x: number, y: number) => number;

const slopeStep = 0.004;

/** Lays each eye flat against the body's front, at the eye's middle. */
export function eyesOnFront(
  height: Height,
  { loops, shiftY }: FlatEyes,
  { project, rotate }: Projection,
): Vec2[][] {
  if (rotate([0, 0, 1])[2] < 0.05) return [];
  const down = Math.sin(shiftY);
  return loops.flatMap((loop) => {
    if (loop.length < 3) return [];
    const moved = loop.map(([x, y]): Vec2 => [x, y - down]);
    const [x0, y0] = centroidOf(moved);
    const slopeX = (height(x0 + slopeStep, y0) - height(x0 - slopeStep, y0)) / (2 * slopeStep);
    const slopeY = (height(x0, y0 + slopeStep) - height(x0, y0 - slopeStep)) / (2 * slopeStep);
    if (rotate(normalize3([-slopeX, -slopeY, 1]))[2] < 0.12) return [];
    const depth = height(x0, y0);
    return [moved.map(([x, y]) => project([x, y, depth + (x - x0) * slopeX + (y - y0) * slopeY]))];
  });
}

/** A body of revolution, lying along the x axis. */
export interface Wrap {
  /** Typical radius of the solid. */
  wrapR: number;
  /** The stretch that eyes may cover. */
  wrapX0: number;
  wrapX1: number;
  radiusAtX: (x: number) => number;
}

/** Bends the eyes around a lying body of revolution. */
export function eyesAroundAxis(wrap: Wrap, { loops, shiftY }: FlatEyes, projection: Projection): Vec2[][] {
  const turn = clamp(-shiftY / wrap.wrapR, -2.4, 2.4);
  return wrapped(wrap, loops, turn, projection);
}

/** The same for a body that stands upright: there the eyes slide down it, and bend around it sideways. */
export function eyesAroundUpright(wrap: Wrap, { loops, shiftY }: FlatEyes, projection: Projection): Vec2[][] {
  const down = Math.sin(shiftY);
  const lying = loops.map((loop) => loop.map(([x, y]): Vec2 => [y - down, x]));
  return wrapped(wrap, lying, 0, {
    ...projection,
    project: ([x, y, z]) => projection.project([y, x, z]),
    rotate: ([x, y, z]) => projection.rotate([y, x, z]),
  });
}

function wrapped(
  { wrapR, wrapX0, wrapX1, radiusAtX }: Wrap,
  loops: readonly Loop[],
  turn: number,
  { project, rotate }: Projection,
): Vec2[][] {
  const { left, right } = boundsOf(loops.flat());
  const isFitting = right - left <= wrapX1 - wrapX0;
  const shift = isFitting ? Math.max(0, wrapX0 - left) + Math.min(0, wrapX1 - right) : 0;
  const radiusAt = (x: number) => radiusAtX(clamp(x, wrapX0, wrapX1));
  return loops
    .map((loop) => {
      const kept: Vec2[] = [];
      for (const [flatX, y] of loop) {
        const x = clamp(flatX + shift, wrapX0, wrapX1);
        const radius = radiusAtX(x);
        const angle = turn + clamp(y / Math.max(0.12, wrapR), -2.6, 2.6);
        const slope = (radiusAt(x + 0.012) - radiusAt(x - 0.012)) / 0.024;
        const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
        if (rotate([-slope, sin, cos])[2] < 0.05) continue;
        kept.push(project([x, radius * sin, radius * cos]));
      }
      return kept;
    })
    .filter((loop) => loop.length > 2);
}
