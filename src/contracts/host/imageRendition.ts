import { payloadMatching } from '../../foundation/validate/payload.ts';

/** A picture at a size for its place: a quick preview, fitted into a square, or filling a tile. */
export type ImageRendition = 'preview' | `fit-${number}` | `tile-${number}`;

/** Host and page both make previews, and must agree on their size. */
export const PREVIEW_RENDITION_MAX_EDGE = 1600;
export const TILE_RENDITION_MAX_EDGE = 1024;

function isImageRendition(value: unknown): value is ImageRendition {
  if (value === 'preview') return true;
  const [, kind, edge] = /^(fit|tile)-([1-9]\d{0,3})$/.exec(typeof value === 'string' ? value : '') ?? [];
  return kind === 'fit' || Number(edge) <= TILE_RENDITION_MAX_EDGE;
}

export const imageRendition = payloadMatching('image rendition', isImageRendition);
