/** The pixels of a square picture, four bytes each, row by row. */
export interface Raster {
  rgba: Uint8ClampedArray;
  /** Pixels on a side. */
  size: number;
}

export type Rgb = readonly [red: number, green: number, blue: number];

/** Pixels from `left` and `top` up to, but not including, `right` and `bottom`. */
export interface PixelBox {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export const alphaAt = ({ rgba }: Raster, pixel: number): number => rgba[4 * pixel + 3]!;

export const colorAt = ({ rgba }: Raster, pixel: number): Rgb => [
  rgba[4 * pixel]!,
  rgba[4 * pixel + 1]!,
  rgba[4 * pixel + 2]!,
];

export const pixelsWhere = ({ size }: Raster, holds: (pixel: number) => boolean): number[] => {
  const pixels: number[] = [];
  for (let pixel = 0; pixel < size * size; pixel++) if (holds(pixel)) pixels.push(pixel);
  return pixels;
};

export function boxAround(pixels: readonly number[], size: number): PixelBox {
  const box = { left: size, top: size, right: 0, bottom: 0 };
  for (const pixel of pixels) {
    const [x, y] = [pixel % size, Math.floor(pixel / size)];
    box.left = Math.min(box.left, x);
    box.top = Math.min(box.top, y);
    box.right = Math.max(box.right, x + 1);
    box.bottom = Math.max(box.bottom, y + 1);
  }
  return box;
}

export const isInBox = ({ left, top, right, bottom }: PixelBox, x: number, y: number): boolean =>
  x >= left && x < right && y >= top && y < bottom;

export const areaOf = ({ left, top, right, bottom }: PixelBox): number => (right - left) * (bottom - top);

/** The pixels above, below and beside, as far as the raster goes. */
export function neighboursOf(pixel: number, size: number): number[] {
  const x = pixel % size;
  const around = [pixel - size, pixel + size];
  if (x > 0) around.push(pixel - 1);
  if (x < size - 1) around.push(pixel + 1);
  return around.filter((other) => other >= 0 && other < size * size);
}

export function meanColor(raster: Raster, pixels: readonly number[]): Rgb {
  const sum = [0, 0, 0];
  for (const pixel of pixels) colorAt(raster, pixel).forEach((channel, index) => (sum[index]! += channel));
  const mean = sum.map((total) => total / Math.max(1, pixels.length));
  return [mean[0]!, mean[1]!, mean[2]!];
}

export const distance = (a: Rgb, b: Rgb): number => Math.hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]);

export const hexOf = (color: Rgb): string =>
  `#${color.map((channel) => Math.round(channel).toString(16).padStart(2, '0')).join('')}`;
