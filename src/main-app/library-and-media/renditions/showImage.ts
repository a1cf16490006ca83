import type { ImageRendition } from '../../../contracts/host/imageRendition.ts';
import { mediaTypeOf } from '../../../foundation/model/files/fileKinds.ts';
import { isShownByPages } from '../../../foundation/images/shownByPages.ts';
import { dataUrlOf, type ThumbnailDecoder } from './attachmentImages.ts';
import { readDisplayedImageDimensions } from '../../../foundation/images/imageSize.ts';
import { sniffImageMime } from '../../../foundation/images/imageType.ts';
import type { RenderImage } from './renditionRenderer.ts';
import { isRenderable } from './renditionSize.ts';

/** A photo is shrunk as it is decoded; any other picture takes four bytes for each pixel. */
const MOST_PHOTO_PIXELS = 250_000_000;
const MOST_PIXELS = 64_000_000;

export interface ShownImage {
  dataUrl: string;
  width: number | null;
  height: number | null;
  scale?: number;
}

/** Turns the bytes of a picture, wherever they came from, into what a page can show. */
export interface ImageConverter {
  canShow(path: string): boolean;
  /** The original, unless a rendition is asked for. Null for a picture that is damaged or unsafe to unpack. */
  show(bytes: Uint8Array, path: string, rendition?: ImageRendition): Promise<ShownImage | null>;
}

/** A small file can claim a picture of gigabytes. */
export function hasTooManyPixels(bytes: Uint8Array): boolean {
  const { width = 0, height = 0 } = readDisplayedImageDimensions(bytes) ?? {};
  return width * height > (sniffImageMime(bytes) === 'image/jpeg' ? MOST_PHOTO_PIXELS : MOST_PIXELS);
}

export const createImageConverter = (
  renderImage: RenderImage,
  nativeImages: ThumbnailDecoder | null,
): ImageConverter => ({
  canShow: (path) => isShownByPages(mediaTypeOf(path)) || nativeImages?.canDecode(path) === true,
  async show(bytes, path, rendition) {
    const type = mediaTypeOf(path);
    if (hasTooManyPixels(bytes)) return null;
    if (!isShownByPages(type)) return (await nativeImages?.decode(bytes, path)) ?? null;
    if (rendition && isRenderable(path)) return renderImage(bytes, path, rendition);
    const { width = null, height = null } = readDisplayedImageDimensions(bytes) ?? {};
    return { dataUrl: dataUrlOf(type, bytes), width, height };
  },
});
