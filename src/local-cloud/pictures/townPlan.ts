import { type Point, worldPointOf } from '../../foundation/mapProjection.ts';

/** The plan is measured in pixels at this zoom. */
export const PLAN_ZOOM = 14;
export const BLOCK_PX = 26;
/** How far a street strays from the straight grid, in blocks. */
export const SWAY_BLOCKS = 5;

const [COS, SIN] = [Math.cos(0.32), Math.sin(0.32)];
const harbour = worldPointOf({ latitude: 38.7, longitude: -9.14 });
const ORIGIN = { x: harbour.x * 2 ** PLAN_ZOOM, y: harbour.y * 2 ** PLAN_ZOOM };

/** Where street `u` meets street `v`. The endless town depends on nothing but the place, so that tiles fit together. */
export function crossingAt(u: number, v: number): Point {
  const a =
    (u + 0.7 * Math.sin(v * 0.29) + 2.6 * Math.sin(v * 0.083 + u * 0.05) + 0.3 * Math.sin(u * 1.1)) *
    BLOCK_PX;
  const b =
    (v + 0.6 * Math.sin(u * 0.23 + 1) + 2.8 * Math.sin(u * 0.071 - v * 0.04) + 0.25 * Math.sin(v * 0.9)) *
    BLOCK_PX;
  return { x: ORIGIN.x + a * COS - b * SIN, y: ORIGIN.y + a * SIN + b * COS };
}

/** The inverse of `crossingAt`, to within `SWAY_BLOCKS`. */
export function streetsNear({ x, y }: Point): { u: number; v: number } {
  const [dx, dy] = [(x - ORIGIN.x) / BLOCK_PX, (y - ORIGIN.y) / BLOCK_PX];
  return { u: dx * COS + dy * SIN, v: dy * COS - dx * SIN };
}

/** A wide river runs from west to east, south of the harbour. */
export function banksAt(x: number): { north: number; south: number } {
  const along = x - ORIGIN.x;
  const north = ORIGIN.y - 20 - 55 * Math.sin(along / 420) + 10 * Math.sin(along / 67);
  return { north, south: north + 420 + 90 * Math.sin(along / 610 + 2) };
}

/** From 0 to 1, the same for the same numbers. Far quicker than `diceOf`, as a tile asks thousands of times. */
export function chanceAt(u: number, v: number, salt: number): number {
  let hash = Math.imul(u, 374_761_393) + Math.imul(v, 668_265_263) + Math.imul(salt, 1_274_126_177);
  hash = Math.imul(hash ^ (hash >>> 13), 1_103_515_245);
  return ((hash ^ (hash >>> 16)) >>> 0) / 2 ** 32;
}
