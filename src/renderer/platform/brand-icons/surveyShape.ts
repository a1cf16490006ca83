import { alphaAt, areaOf, isInBox, neighboursOf, type PixelBox, type Raster } from './raster.ts';

export const alphas = { opaque: 200, transparent: 24, cutout: 128 };
const cutoutShare = 0.03;
/** Edges with fewer pixels than this aren't judged. */
export const leastEdge = 12;

export interface ShapeSurvey {
  /** The share of its box that the shape fills. */
  fill: number;
  /** The shape has holes through which the background can be seen. */
  hasCutouts: boolean;
  solid: readonly number[];
  isSolid: Uint8Array;
  isRim: Uint8Array;
  /** Indices of the pixels that show the colour of its border. */
  edge: readonly number[];
  /** Opaque background that touches the shape. */
  fringe: readonly number[];
}

export function surveyShape(
  raster: Raster,
  box: PixelBox,
  isBackground: Uint8Array,
  hasCanvas: boolean,
): ShapeSurvey {
  const { size } = raster;
  const isSolid = new Uint8Array(size * size);
  const isRim = new Uint8Array(size * size);
  const isFringe = new Uint8Array(size * size);
  const solid: number[] = [];
  const fringe: number[] = [];
  let filled = 0;
  let seenThrough = 0;

  for (let y = box.top; y < box.bottom; y++) {
    for (let x = box.left; x < box.right; x++) {
      const pixel = y * size + x;
      if (isBackground[pixel]) continue;
      const alpha = alphaAt(raster, pixel);
      filled++;
      if (alpha < alphas.cutout) seenThrough++;
      if (alpha < alphas.transparent) continue;
      isSolid[pixel] = 1;
      solid.push(pixel);
    }
  }

  const rim = solid.filter((pixel) => {
    const [x, y] = [pixel % size, Math.floor(pixel / size)];
    const outside = neighboursOf(pixel, size).filter((other) => isBackground[other]);
    for (const other of outside) {
      if (isFringe[other] || alphaAt(raster, other) < alphas.opaque) continue;
      isFringe[other] = 1;
      fringe.push(other);
    }
    const isOnBorder =
      [x - 1, x + 1].some((beside) => !isInBox(box, beside, y)) ||
      [y - 1, y + 1].some((over) => !isInBox(box, x, over));
    if (!isOnBorder && outside.length === 0) return false;
    isRim[pixel] = 1;
    return true;
  });

  // Leaves out the outermost pixels, which the canvas has mixed with the background.
  const innerRing = solid.filter(
    (pixel) => !isRim[pixel] && neighboursOf(pixel, size).some((other) => isRim[other]),
  );
  return {
    fill: filled / areaOf(box),
    hasCutouts: seenThrough / areaOf(box) >= cutoutShare,
    solid,
    isSolid,
    isRim,
    edge: hasCanvas && innerRing.length >= leastEdge ? innerRing : rim,
    fringe,
  };
}
