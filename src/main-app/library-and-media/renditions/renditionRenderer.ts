import type { ImageRendition } from '../../../contracts/host/imageRendition.ts';
import type { Pictures } from '../../../desktop-runtime/contract/pictures.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { createTaskBoundaryPolicy } from '../../../foundation/timing/taskBoundary.ts';
import { dataUrlOf } from './attachmentImages.ts';
import { readDisplayedImageDimensions } from '../../../foundation/images/imageSize.ts';
import { sniffImageMime } from '../../../foundation/images/imageType.ts';
import type { JpegRenditionRenderer } from './jpegRenderer.ts';
import { isJpegName, isRenderable, renditionSize } from './renditionSize.ts';

const JPEG_QUALITY = 82;

export interface RenderedImage {
  dataUrl: string;
  /** Size of the source, upright. */
  width: number;
  height: number;
  scale: number;
}

/** Null for a file that has no renditions, or can't be decoded. */
export type RenderImage = (
  bytes: Uint8Array,
  path: string,
  rendition: ImageRendition,
) => Promise<RenderedImage | null>;

/** Null leaves the picture to the codec. */
function planJpegRendition(bytes: Uint8Array, path: string, rendition: ImageRendition) {
  const isJpeg = isJpegName(path) && sniffImageMime(bytes) === 'image/jpeg';
  const source = isJpeg ? readDisplayedImageDimensions(bytes) : null;
  const size = source && renditionSize(path, source, rendition);
  if (!source || !size) return null;
  const priority = rendition === 'preview' ? 'prefetch' : 'visible';
  return { source, request: { bytes, ...size, quality: JPEG_QUALITY, priority } } as const;
}

export function createImageRenditionRenderer(deps: {
  pictures: Pick<Pictures, 'decode'>;
  jpeg: JpegRenditionRenderer;
  clock: Clock;
}): { render: RenderImage } {
  const { pictures, jpeg, clock } = deps;
  /** A decoded bitmap is large, so there is one at a time. */
  const decodes = createTaskQueue();
  const boundary = createTaskBoundaryPolicy({ name: 'store-image-rendition-decode', clock });

  const byCodec: RenderImage = async (bytes, path, rendition) => {
    await boundary.settled();
    // The codec turns a picture upright as it decodes it.
    const picture = isRenderable(path) ? await pictures.decode(bytes) : null;
    const size = picture && renditionSize(path, picture, rendition);
    if (!picture || !size) return null;
    const format = isJpegName(path) ? 'jpeg' : 'png';
    const encoded = await picture.resize(size.width, size.height, 'good').encode(format, JPEG_QUALITY);
    const { width, height } = picture;
    return { dataUrl: dataUrlOf(`image/${format}`, encoded), width, height, scale: size.width / width };
  };

  const asJpeg: RenderImage = async (bytes, path, rendition) => {
    const plan = planJpegRendition(bytes, path, rendition);
    if (!plan) return null;
    const { source, request } = plan;
    const dataUrl = dataUrlOf('image/jpeg', await jpeg.render(request));
    return { dataUrl, ...source, scale: request.width / source.width };
  };

  return {
    render: async (...request) =>
      (await asJpeg(...request).catch(() => null)) ?? decodes.run(() => byCodec(...request)),
  };
}
