import { type ImageRendition, TILE_RENDITION_MAX_EDGE } from '../../../contracts/host/imageRendition.ts';
import type { Size } from '../../platform/app-kit/pan-zoom/zoom.ts';

const LEAST_TILE_EDGE = 64;

/** `displayedPx` counts the screen's own pixels. */
export function tileRenditionFor(displayedPx: number): ImageRendition | undefined {
  if (!Number.isFinite(displayedPx) || displayedPx <= 0) return undefined;
  const edge = Math.max(LEAST_TILE_EDGE, Math.ceil(displayedPx / 2) * 2);
  return edge <= TILE_RENDITION_MAX_EDGE ? `tile-${edge}` : 'preview';
}

const renditionEdgeRank = (rendition: ImageRendition): number =>
  rendition === 'preview' ? Infinity : Number(rendition.split('-')[1]) || 0;

/** Never a smaller one: a picture that is there isn't loaded again because its place shrank. */
export function upgradeRendition(
  current: ImageRendition | undefined,
  displayedPx: number,
): ImageRendition | undefined {
  const tile = tileRenditionFor(displayedPx);
  if (!current || !tile) return current ?? tile;
  return renditionEdgeRank(tile) > renditionEdgeRank(current) ? tile : current;
}

export function lightboxRenditionFor(
  box: Size,
  image: Size,
  readyTile: ImageRendition | undefined,
  asked: ImageRendition | undefined,
): ImageRendition {
  const [short, long] = [Math.min(image.width, image.height), Math.max(image.width, image.height)];
  const neededPx = short * Math.max(box.width / image.width, box.height / image.height);
  const known = [readyTile, asked].find((rendition) => rendition && renditionEdgeRank(rendition) >= neededPx);
  if (known) return known;
  const tile = tileRenditionFor(neededPx) ?? 'preview';
  return (long / short) * renditionEdgeRank(tile) < TILE_RENDITION_MAX_EDGE ? tile : 'preview';
}
