import { invariant } from '../../foundation/errors/invariant.ts';
import type { MediaAccess } from './mediaAccess.ts';
import { resolveMediaSource } from './resolution/mediaCaches.ts';

/** Copies the picture at its full size, not the rendition that is shown. */
export async function copyPicture(access: MediaAccess, source: string): Promise<void> {
  const media = await resolveMediaSource(source, () => access.resolveMedia({ source }));
  if (media.status !== 'ready') throw new Error(`the picture to copy is ${media.status}`);
  await copyImageToClipboard(media.src);
}

/** Copies a PNG, the one kind of picture that the clipboard takes. */
async function copyImageToClipboard(url: string): Promise<void> {
  const image = new Image();
  // Otherwise a picture from another origin taints the canvas, which then can't be read.
  image.crossOrigin = 'anonymous';
  image.src = url;
  await image.decode();
  const canvas = document.createElement('canvas');
  canvas.width = image.naturalWidth;
  canvas.height = image.naturalHeight;
  const context = canvas.getContext('2d');
  invariant(context, 'no 2d canvas context for the image copy');
  context.drawImage(image, 0, 0);
  const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
  invariant(png, 'the canvas gave no PNG for the image copy');
  await navigator.clipboard.write([new ClipboardItem({ 'image/png': png })]);
}
