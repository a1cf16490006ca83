import type { Loop } from '../geometry/polygons.ts';

/** A number with at most `decimals` decimals, without trailing zeros. */
export const rounded = (value: number, decimals: number) => {
  const factor = 10 ** decimals;
  return `${Math.round(value * factor) / factor}`;
};

/** The form of coordinates: a hundredth of a pixel is finer than any eye. */
export const short = (value: number) => `${Math.round(value * 100) / 100}`;

/** A closed outline as a path. */
export function loopPath(loop: Loop): string {
  let d = '';
  for (const [x, y] of loop) d += `${d === '' ? 'M' : ' '}${short(x)} ${short(y)}`;
  return d === '' ? d : `${d}Z`;
}
