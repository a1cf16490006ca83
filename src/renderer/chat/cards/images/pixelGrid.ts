export type Pixel = readonly [red: number, green: number, blue: number, alpha: number];

/** A picture scaled into a square: four bytes for each pixel, row by row. */
export type PixelGrid = ArrayLike<number>;

export function pixelAt(grid: PixelGrid, side: number, x: number, y: number): Pixel {
  const at = (y * side + x) * 4;
  return [grid[at] ?? 0, grid[at + 1] ?? 0, grid[at + 2] ?? 0, grid[at + 3] ?? 0];
}

export const range = (from: number, to: number): number[] =>
  Array.from({ length: to - from + 1 }, (_, index) => from + index);

export const placedPixelsOf = (grid: PixelGrid, side: number) =>
  range(0, side - 1).flatMap((y) =>
    range(0, side - 1).map((x) => ({ x, y, pixel: pixelAt(grid, side, x, y) })),
  );

/** The median of each channel on its own. */
export function medianColourOf(pixels: readonly Pixel[]): Pixel {
  const median = (channel: 0 | 1 | 2) =>
    pixels.map((pixel) => pixel[channel]).sort((a, b) => a - b)[pixels.length >> 1] ?? 0;
  return [median(0), median(1), median(2), 255];
}

export const areClose = (a: Pixel, b: Pixel, tolerance: number): boolean =>
  Math.max(Math.abs(a[0] - b[0]), Math.abs(a[1] - b[1]), Math.abs(a[2] - b[2])) <= tolerance;

export const colourTextOf = ([red, green, blue]: Pixel): string => `rgb(${red} ${green} ${blue})`;

/** Null when the picture can't be had. The address must be one that scripts may fetch, or the canvas would refuse. */
export async function samplePicture(
  url: string,
  side: number,
): Promise<{ grid: PixelGrid; aspect: number } | null> {
  const picture = new Image();
  try {
    const response = await fetch(url);
    if (!response.ok) return null;
    picture.src = URL.createObjectURL(await response.blob());
    await picture.decode();
    const context = new OffscreenCanvas(side, side).getContext('2d', { willReadFrequently: true });
    if (!context) return null;
    context.drawImage(picture, 0, 0, side, side);
    return {
      grid: context.getImageData(0, 0, side, side).data,
      aspect: picture.naturalWidth / picture.naturalHeight || 1,
    };
  } catch {
    return null;
  } finally {
    URL.revokeObjectURL(picture.src);
  }
}
