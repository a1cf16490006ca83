/** Where the bounds cross, as for an index into an empty list, `least` wins. */
export const clamp = (value: number, least: number, most: number): number =>
  Math.max(least, Math.min(value, most));
