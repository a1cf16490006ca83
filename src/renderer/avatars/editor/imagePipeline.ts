import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { translate } from '../../platform/messages/activeCatalog.ts';
import { type Crop, cropSideOf, type ImageSize, MAX_ZOOM, type SourceImage } from './crop.ts';
import { text } from './messages.ts';

const AVATAR_PX = 256;
/** A square of this side still fills the avatar at the greatest zoom. */
const SOURCE_LIMIT_PX = AVATAR_PX * MAX_ZOOM;

/** Null for a size that is within the limit. */
export function downscaledSizeOf({ width, height }: ImageSize): ImageSize | null {
  const scale = SOURCE_LIMIT_PX / Math.max(width, height);
  const scaled = (side: number) => Math.max(1, Math.round(side * scale));
  return scale < 1 ? { width: scaled(width), height: scaled(height) } : null;
}

export async function loadAndDownscale(dataUrl: string): Promise<SourceImage> {
  const image = await loadImage(dataUrl);
  const natural = { width: image.naturalWidth, height: image.naturalHeight };
  const size = downscaledSizeOf(natural);
  if (!size) return { dataUrl, ...natural };
  const context = contextOf(size, text.notLoaded);
  context.drawImage(image, 0, 0, size.width, size.height);
  return { dataUrl: context.canvas.toDataURL('image/png'), ...size };
}

/** The PNG in Base64, without the beginning of a data URL. */
export async function exportAvatarPng(
  source: SourceImage,
  { zoom, centerX, centerY }: Crop,
): Promise<string> {
  const image = await loadImage(source.dataUrl);
  const context = contextOf({ width: AVATAR_PX, height: AVATAR_PX }, text.notExported);
  const side = cropSideOf(source, zoom);
  context.drawImage(image, centerX - side / 2, centerY - side / 2, side, side, 0, 0, AVATAR_PX, AVATAR_PX);
  const [, pngBase64] = context.canvas.toDataURL('image/png').split(',');
  if (!pngBase64) throw new Error(translate(text.notExported));
  return pngBase64;
}

async function loadImage(dataUrl: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = dataUrl;
  await image.decode().catch((cause: unknown) => {
    throw new Error(translate(text.notLoaded), { cause });
  });
  return image;
}

function contextOf({ width, height }: ImageSize, failure: MessageId): CanvasRenderingContext2D {
  const context = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d');
  if (!context) throw new Error(translate(failure));
  context.imageSmoothingQuality = 'high';
  return context;
}
