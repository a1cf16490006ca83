/** More than this would make the picture no better. */
const LONGEST_EDGE_PX = 1536;
const JPEG_QUALITY = 0.9;

interface PhotoOptions {
  /** Pictures from a camera that shows people as a mirror does. */
  isMirrored?: boolean;
}

/** Null for a picture without a size. */
export function shrunkPhotoOf(
  image: HTMLImageElement,
  { isMirrored = false }: PhotoOptions = {},
): HTMLCanvasElement | null {
  const { naturalWidth: width, naturalHeight: height } = image;
  if (width <= 0 || height <= 0) return null;
  const scale = Math.min(1, LONGEST_EDGE_PX / Math.max(width, height));
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(width * scale);
  canvas.height = Math.round(height * scale);
  const context = canvas.getContext('2d');
  if (!context) return null;
  context.imageSmoothingQuality = 'high';
  if (isMirrored) {
    context.translate(canvas.width, 0);
    context.scale(-1, 1);
  }
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  return canvas;
}

/** The photo as a JPEG's data URL. Null for a file that isn't a picture. */
export async function readReferencePhoto(file: Blob, options?: PhotoOptions): Promise<string | null> {
  const image = new Image();
  image.src = URL.createObjectURL(file);
  try {
    await image.decode();
    return shrunkPhotoOf(image, options)?.toDataURL('image/jpeg', JPEG_QUALITY) ?? null;
  } catch {
    return null;
  } finally {
    URL.revokeObjectURL(image.src);
  }
}
