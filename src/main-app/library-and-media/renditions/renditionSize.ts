import { type ImageRendition, PREVIEW_RENDITION_MAX_EDGE } from '../../../contracts/host/imageRendition.ts';
import { fitLongEdge, fitShortEdge } from '../../../foundation/images/fitSize.ts';
import { mediaTypeOf } from '../../../foundation/model/files/fileKinds.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import type { ImageSize } from '../../../foundation/images/imageSize.ts';

/** Drawings and animations are shown as they are. */
export const isRenderable = (path: string): boolean =>
  isOneOf(['image/jpeg', 'image/png', 'image/webp', 'image/bmp'], mediaTypeOf(path));

export const isJpegName = (path: string): boolean => mediaTypeOf(path) === 'image/jpeg';

/** Never larger than the source. Null for a file that has no renditions. */
export function renditionSize(path: string, size: ImageSize, rendition: ImageRendition): ImageSize | null {
  if (!isRenderable(path)) return null;
  const [kind, edge = PREVIEW_RENDITION_MAX_EDGE] = rendition.split('-');
  return (kind === 'tile' ? fitShortEdge : fitLongEdge)(size, Number(edge));
}
