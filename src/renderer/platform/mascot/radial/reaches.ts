/** Screen directions in which the body is measured, from the right and counter-clockwise. */
export const directionCount = 240;

/** The reach in any screen direction, between the two measured beside it. */
export function reachAt(reaches: Float64Array, angle: number): number {
  const place = (((angle / (2 * Math.PI)) % 1) + 1) % 1;
  const index = Math.floor(place * directionCount);
  const share = place * directionCount - index;
  const before = reaches[index % directionCount] ?? 0;
  return before + ((reaches[(index + 1) % directionCount] ?? 0) - before) * share;
}
