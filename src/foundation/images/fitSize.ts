import type { ImageSize } from './imageSize.ts';

/** Scales a picture's size down, but never up. */
function scaled({ width, height }: ImageSize, factor: number): ImageSize {
  const edge = (length: number) => Math.max(1, Math.round(length * Math.min(1, factor)));
  return { width: edge(width), height: edge(height) };
}

export const fitLongEdge = (size: ImageSize, edge: number): ImageSize =>
  scaled(size, edge / Math.max(size.width, size.height));

export const fitShortEdge = (size: ImageSize, edge: number): ImageSize =>
  scaled(size, edge / Math.min(size.width, size.height));
