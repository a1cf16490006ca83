import type { PixelBox } from './raster.ts';

/** Where a picture lies on its plate, in shares of the plate's side. */
export interface Placement {
  left: number;
  top: number;
  width: number;
  height: number;
}

interface Source {
  /** Side of the raster that the box was found in. */
  size: number;
  /** The picture's width divided by its height. */
  aspect: number;
}

/** How much of the plate a mark takes. */
const markShare = 0.6;

/** Centres the part of the picture in the box on the plate, with room around it. */
export const fitBox = (box: PixelBox, source: Source): Placement => place(box, source, Math.max, markShare);

/** Covers the plate with the part of the picture in the box, which reaches beyond the plate by `scale`. */
export const coverBox = (box: PixelBox, source: Source, scale: number): Placement =>
  place(box, source, Math.min, scale);

function place(
  box: PixelBox,
  { size, aspect }: Source,
  leadingSide: (...sides: number[]) => number,
  share: number,
): Placement {
  // Sides of the drawing's box, in units of the picture's height.
  const boxWidth = ((box.right - box.left) / size) * aspect;
  const boxHeight = (box.bottom - box.top) / size;
  const height = share / leadingSide(boxWidth, boxHeight);
  const width = height * aspect;
  const middle = (from: number, to: number) => (from + to) / 2 / size;
  return {
    width,
    height,
    left: 0.5 - middle(box.left, box.right) * width,
    top: 0.5 - middle(box.top, box.bottom) * height,
  };
}

/** Whether `outer` covers everything that `inner` covers. */
export const contains = (outer: Placement, inner: Placement): boolean =>
  outer.left <= inner.left &&
  outer.top <= inner.top &&
  outer.left + outer.width >= inner.left + inner.width &&
  outer.top + outer.height >= inner.top + inner.height;
