import { type ImageSize, readDisplayedImageDimensions } from '../../../foundation/images/imageSize.ts';
import { sniffImageMime } from '../../../foundation/images/imageType.ts';

const STAGED_PREVIEW_MAX_BYTES = 4 * 1024 * 1024;

/** A preview that a page made counts when it has the size that the host's own would have, turned or not. */
export function acceptStagedPreview(bytes: Uint8Array, { width, height }: ImageSize) {
  const mime = bytes.length <= STAGED_PREVIEW_MAX_BYTES ? sniffImageMime(bytes) : null;
  const own = mime && readDisplayedImageDimensions(bytes);
  if (!own) return null;
  const fits =
    (own.width === width && own.height === height) || (own.width === height && own.height === width);
  return fits ? { bytes, mime } : null;
}
