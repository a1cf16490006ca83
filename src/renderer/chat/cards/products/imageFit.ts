import {
  areClose,
  colourTextOf,
  medianColourOf,
  type Pixel,
  type PixelGrid,
  pixelAt,
  range,
} from '../images/pixelGrid.ts';

/** Fractions of the picture's width and height. */
export interface PhotoBox {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export type ImageFit =
  | { kind: 'contain'; reason: 'clean-edges'; background: string }
  | { kind: 'crop'; reason: 'framed-photo'; box: PhotoBox; boxAspect: number; background: string }
  | { kind: 'cover'; reason: 'busy-edges' | 'unknown' };

export const DEFAULT_IMAGE_FIT: ImageFit = { kind: 'cover', reason: 'unknown' };
export const FIT_GRID_SIDE = 48;

/** Cut-out products are photographed for white pages. */
const DEFAULT_BACKGROUND = 'rgb(255 255 255)';
const TOLERANCE = 14;
const CLEAN_SHARE = 0.9;
/** The subject, such as a model or a table, may run over one edge. */
const CLEAN_EDGES = 3;
const SIDE_SHARE = 0.9;

const isBlank = ([, , , alpha]: Pixel) => alpha < 32;
const shareOf = <Item>(items: readonly Item[], test: (item: Item) => boolean) =>
  items.filter(test).length / items.length;

export function analyzeImageFit(grid: PixelGrid, side: number, aspect = 1): ImageFit {
  const [along, last] = [range(0, side - 1), side - 1];
  const edges = [0, last].flatMap((at) => [
    along.map((x) => pixelAt(grid, side, x, at)),
    along.map((y) => pixelAt(grid, side, at, y)),
  ]);
  const coloured = edges.flat().filter((pixel) => !isBlank(pixel));
  const edgeColour = coloured.length > 0 ? medianColourOf(coloured) : undefined;
  const isBackground = (pixel: Pixel) =>
    isBlank(pixel) || (edgeColour !== undefined && areClose(pixel, edgeColour, TOLERANCE));
  if (edges.filter((edge) => shareOf(edge, isBackground) >= CLEAN_SHARE).length < CLEAN_EDGES)
    return { kind: 'cover', reason: 'busy-edges' };

  const isMostlyColoured = coloured.length * 2 >= edges.length * side;
  const background = edgeColour && isMostlyColoured ? colourTextOf(edgeColour) : DEFAULT_BACKGROUND;
  const box = findFramedPhotoBox((x, y) => !isBackground(pixelAt(grid, side, x, y)), side);
  if (!box) return { kind: 'contain', reason: 'clean-edges', background };
  const boxAspect = ((box.right - box.left) / (box.bottom - box.top)) * aspect;
  return { kind: 'crop', reason: 'framed-photo', box, boxAspect, background };
}

/** A filled rectangle with a margin all around it. */
function findFramedPhotoBox(
  isForeground: (x: number, y: number) => boolean,
  side: number,
): PhotoBox | undefined {
  const along = range(0, side - 1);
  const columns = along.filter((x) => along.some((y) => isForeground(x, y)));
  const rows = along.filter((y) => along.some((x) => isForeground(x, y)));
  if (columns.length === 0 || [...columns, ...rows].some((at) => at === 0 || at === side - 1))
    return undefined;

  // The outermost samples are a blend of photo and border.
  const [left, right] = [Math.min(...columns) + 1, Math.max(...columns) - 1];
  const [top, bottom] = [Math.min(...rows) + 1, Math.max(...rows) - 1];
  // Smaller than this, it is more likely a boxy product.
  if (Math.min(right - left, bottom - top) + 1 < side * 0.6) return undefined;
  const hasCorners = [left, right].every((x) => isForeground(x, top) && isForeground(x, bottom));
  const hasSides =
    [top, bottom].every((y) => shareOf(range(left, right), (x) => isForeground(x, y)) >= SIDE_SHARE) &&
    [left, right].every((x) => shareOf(range(top, bottom), (y) => isForeground(x, y)) >= SIDE_SHARE);
  if (!hasCorners || !hasSides) return undefined;
  return { left: left / side, top: top / side, right: (right + 1) / side, bottom: (bottom + 1) / side };
}
