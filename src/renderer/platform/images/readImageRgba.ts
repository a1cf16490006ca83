export type ImageReadResult =
  | {
      kind: 'read';
      /** Four bytes a pixel, row by row. */
      rgba: Uint8ClampedArray;
      naturalWidth: number;
      naturalHeight: number;
    }
  | { kind: 'unreadable'; cause: unknown };

/** The pixels of a picture, drawn to fill a square. Never rejects. */
export async function readImageRgba(
  url: string,
  size: number,
  crossOrigin: 'anonymous' | 'use-credentials' | null,
): Promise<ImageReadResult> {
  try {
    const image = new Image();
    if (crossOrigin !== null) image.crossOrigin = crossOrigin;
    image.src = url;
    await image.decode();
    const canvas = document.createElement('canvas');
    canvas.width = canvas.height = size;
    const context = canvas.getContext('2d', { willReadFrequently: true });
    if (!context) return { kind: 'unreadable', cause: null };
    context.drawImage(image, 0, 0, size, size);
    const { naturalWidth, naturalHeight } = image;
    return { kind: 'read', rgba: context.getImageData(0, 0, size, size).data, naturalWidth, naturalHeight };
  } catch (cause) {
    return { kind: 'unreadable', cause };
  }
}
