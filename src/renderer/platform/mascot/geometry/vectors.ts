import { clamp } from '../../../../foundation/clamp.ts';

export type Vec2 = readonly [x: number, y: number];
export type Vec3 = readonly [x: number, y: number, z: number];

export const mix = (from: number, to: number, share: number) => from + (to - from) * share;

export const mix2 = ([ax, ay]: Vec2, [bx, by]: Vec2, share: number): Vec2 => [
  ax + (bx - ax) * share,
  ay + (by - ay) * share,
];

/** 0 before `from`, 1 after `to`, and level at both ends. */
export function smoothStep(value: number, from = 0, to = 1): number {
  const share = clamp((value - from) / (to - from), 0, 1);
  return share * share * (3 - 2 * share);
}

/** The way from one angle to another that takes less than half a turn. */
export function shortTurn(from: number, to: number): number {
  const turn = (to - from) % (2 * Math.PI);
  if (turn > Math.PI) return turn - 2 * Math.PI;
  return turn < -Math.PI ? turn + 2 * Math.PI : turn;
}

export const dot3 = ([ax, ay, az]: Vec3, [bx, by, bz]: Vec3) => ax * bx + ay * by + az * bz;

export const subtract3 = ([ax, ay, az]: Vec3, [bx, by, bz]: Vec3): Vec3 => [ax - bx, ay - by, az - bz];

export const scale3 = ([x, y, z]: Vec3, factor: number): Vec3 => [x * factor, y * factor, z * factor];

export const cross3 = ([ax, ay, az]: Vec3, [bx, by, bz]: Vec3): Vec3 => [
  ay * bz - az * by,
  az * bx - ax * bz,
  ax * by - ay * bx,
];

/** A vector without length stays as it is. */
export function normalize3(vector: Vec3): Vec3 {
  const length = Math.hypot(...vector);
  return length > 0 ? scale3(vector, 1 / length) : vector;
}
