import { clamp } from '../../foundation/clamp.ts';
import { type Attachment, isTile } from './attachment.ts';

/**
 * The one place where attachments get their sizes, in px. A height follows from the entry alone, never from the
 * window or from what was loaded, so a row's estimate is exact and nothing jumps.
 */
export const attachmentMeasures = { tileGapPx: 4, gapPx: 6, chipPx: 52, belowProsePx: 8 } as const;

const SINGLE = { heightPx: 240, leastPx: 72, mostWidthPx: 420 };

interface Facts {
  width?: number | null | undefined;
  height?: number | null | undefined;
}

/** While a picture's size isn't known, it gets the height that most photos have. */
export function singleTileHeight({ width, height }: Facts): number {
  if (!width || !height) return SINGLE.heightPx;
  const fitting = Math.min(height, (SINGLE.mostWidthPx * height) / width);
  return Math.round(clamp(fitting, SINGLE.leastPx, SINGLE.heightPx));
}

export const singleTileWidth = (heightPx: number, { width, height }: Facts): number =>
  Math.round(
    clamp(heightPx * (width && height ? width / height : 4 / 3), SINGLE.leastPx, SINGLE.mostWidthPx),
  );

/** Whether a tile of this size would cut off more than an edge, such as both ends of a captured line of text. */
export const cutsMuchOff = (tile: Record<'width' | 'height', number>, { width, height }: Facts): boolean => {
  const shape = width && height ? width / height / (tile.width / tile.height) : 1;
  return Math.min(shape, 1 / shape) < 0.9;
};

export const tileGridOf = (count: number): { columns: number; edgePx: number } =>
  count === 2 || count === 4 ? { columns: 2, edgePx: 176 } : { columns: 3, edgePx: 136 };

function tilesHeight(tiles: readonly Attachment[]): number {
  if (tiles.length < 2) return tiles[0] ? singleTileHeight(tiles[0]) : 0;
  const { columns, edgePx } = tileGridOf(tiles.length);
  return (
    Math.ceil(tiles.length / columns) * (edgePx + attachmentMeasures.tileGapPx) - attachmentMeasures.tileGapPx
  );
}

/** The tiles, and below them a line for each other file. */
export function attachmentsHeight(attachments: readonly Attachment[]): number {
  const { chipPx, gapPx } = attachmentMeasures;
  const tiles = attachments.filter(isTile);
  const chipsPx = (attachments.length - tiles.length) * (chipPx + gapPx);
  return tiles.length > 0 ? tilesHeight(tiles) + chipsPx : Math.max(0, chipsPx - gapPx);
}
