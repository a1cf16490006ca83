import type { Pixels } from '../contract/pictures.ts';

/** Straight RGBA, as the image library wants it. */
export interface Raster {
  width: number;
  height: number;
  data: Uint8Array;
}

export const rasterOf = ({ width, height, bytes }: Pixels): Raster => ({
  width,
  height,
  data: swapRedAndBlue(bytes, (alpha) => (alpha === 0 ? 0 : 255 / alpha)),
});

export const pixelsOf = ({ width, height, data }: Raster, scale: number): Pixels => ({
  width,
  height,
  scale,
  bytes: swapRedAndBlue(data, (alpha) => alpha / 255),
});

/** Multiplies the colours on the way. */
function swapRedAndBlue(from: Uint8Array, factorOf: (alpha: number) => number): Uint8Array {
  const to = new Uint8ClampedArray(from.length);
  for (let at = 0; at < from.length; at += 4) {
    const alpha = from[at + 3]!;
    const factor = factorOf(alpha);
    to[at] = from[at + 2]! * factor;
    to[at + 1] = from[at + 1]! * factor;
    to[at + 2] = from[at]! * factor;
    to[at + 3] = alpha;
  }
  return new Uint8Array(to.buffer);
}
