import type { OrientationTransform } from '../../../foundation/images/exifOrientation.ts';
import type { ImageSize } from '../../../foundation/images/imageSize.ts';

/** The pixels as they are stored: not turned, and in the file's own colours. The size is only a hint. */
async function decodeJpegUnconverted(file: Blob, desired: ImageSize): Promise<ImageBitmap> {
  const decoder = new ImageDecoder({
    data: file.stream(),
    type: 'image/jpeg',
    colorSpaceConversion: 'none',
    desiredWidth: desired.width,
    desiredHeight: desired.height,
  });
  let frame: VideoFrame | undefined;
  try {
    frame = (await decoder.decode()).image;
    // The coded size may have padding, which is not copied.
    const pixels = new ImageData(
      frame.visibleRect?.width ?? frame.codedWidth,
      frame.visibleRect?.height ?? frame.codedHeight,
    );
    await frame.copyTo(pixels.data, { format: 'RGBA' });
    return await createImageBitmap(pixels);
  } finally {
    frame?.close();
    decoder.close();
  }
}

/** `size` is that of the picture before it is turned. */
export async function drawOriented(
  file: Blob,
  size: ImageSize,
  transform: OrientationTransform | null,
): Promise<OffscreenCanvas | null> {
  const { width, height } = size;
  const { quarterTurns = 0, mirrorAxis } = transform ?? {};
  const bitmap = await decodeJpegUnconverted(file, size);
  try {
    const canvas = quarterTurns % 2 ? new OffscreenCanvas(height, width) : new OffscreenCanvas(width, height);
    const context = canvas.getContext('2d');
    if (!context) return null;
    context.imageSmoothingQuality = 'high';
    context.translate(canvas.width / 2, canvas.height / 2);
    context.scale(mirrorAxis === 'vertical' ? -1 : 1, mirrorAxis === 'horizontal' ? -1 : 1);
    context.rotate((-quarterTurns * Math.PI) / 2);
    context.drawImage(bitmap, -width / 2, -height / 2, width, height);
    return canvas;
  } finally {
    bitmap.close();
  }
}
