import { mix } from '../geometry/vectors.ts';

/** Screen directions in which the body is measured, from the right and counter-clockwise. */
export const directionCount = 240;

const placeOf = (angle: number) => ((((angle / (2 * Math.PI)) % 1) + 1) % 1) * directionCount;

const reachOf = (reaches: Float64Array, index: number) => reaches[index % directionCount] ?? 0;

/** The reach in any screen direction, between the two measured beside it. */
export function reachAt(reaches: Float64Array, angle: number): number {
  const place = placeOf(angle);
  const index = Math.floor(place);
  return mix(reachOf(reaches, index), reachOf(reaches, index + 1), place - index);
}

/** The larger of those two: beyond it the body surely ends. */
export function mostReachAt(reaches: Float64Array, angle: number): number {
  const index = Math.floor(placeOf(angle));
  return Math.max(reachOf(reaches, index), reachOf(reaches, index + 1));
}
