import { lazy } from '../../../foundation/lazy.ts';
import type { ImageSize } from '../../../foundation/images/imageSize.ts';
import { createRenderPriorityGate, type RenderPriority } from './priorityGate.ts';

/** The size is that of the upright picture. */
export interface JpegRenditionRequest extends ImageSize {
  bytes: Uint8Array;
  quality: number;
  priority: RenderPriority;
}

export interface JpegRenditionRenderer {
  render(request: JpegRenditionRequest): Promise<Uint8Array>;
}

/** Shrinks a photo while it decodes it, so the whole bitmap is never in memory. */
export function createJpegRenditionRenderer(): JpegRenditionRenderer {
  const loadLibrary = lazy(async () => {
    const { default: sharp } = await import('sharp');
    sharp.cache(false);
    return sharp;
  });
  const gate = createRenderPriorityGate();
  return {
    async render({ bytes, width, height, quality, priority }) {
      const sharp = await loadLibrary();
      await gate.acquire(priority);
      try {
        const upright = sharp(bytes, { failOn: 'error' }).autoOrient();
        return await upright.resize(width, height, { fit: 'fill' }).jpeg({ quality }).toBuffer();
      } finally {
        gate.release(priority);
      }
    },
  };
}
