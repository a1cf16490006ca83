import {
  PREPARER_CHANNEL,
  type PreparerReply,
  type PreparerRequest,
} from '../contracts/bridges/imagePreparer.ts';
import type { HiddenPageBridge } from '../desktop-runtime/contract/hiddenPages.ts';
import { errorClassOf } from '../foundation/errors/errorText.ts';

/** Runs in a hidden page of its own, which reads a stranger's picture in the host's place. */
declare const bridge: HiddenPageBridge;

/** At this size, even a part of the picture is as sharp as an avatar is drawn. */
const MOST_PX = 1024;
/** A small file can claim a huge picture, and each pixel takes four bytes. */
const MOST_PIXELS = 64_000_000;

/** Uses an element, since that also shows what is left of a truncated or slightly damaged file. */
async function read(request: PreparerRequest): Promise<HTMLImageElement | null> {
  const type = request.kind === 'picked' ? request.mimeHint : '';
  const image = new Image();
  const isRead = new Promise<boolean>((resolve) => {
    image.onload = () => resolve(true);
    image.onerror = () => resolve(false);
  });
  image.src = URL.createObjectURL(new Blob([Uint8Array.from(request.bytes)], { type }));
  return (await isRead) && image.naturalWidth * image.naturalHeight <= MOST_PIXELS ? image : null;
}

/** The whole picture, upright, as a PNG. Which part of it becomes the avatar is chosen in the app's page. */
async function prepare(request: PreparerRequest): Promise<PreparerReply> {
  const image = await read(request);
  if (!image) return { kind: 'undecodable' };
  const { naturalWidth, naturalHeight } = image;
  const scale = Math.min(1, MOST_PX / Math.max(naturalWidth, naturalHeight));
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(naturalWidth * scale));
  canvas.height = Math.max(1, Math.round(naturalHeight * scale));
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  // Nothing is drawn of a file that ends before its first pixel.
  const drawn = context.getImageData(0, 0, canvas.width, canvas.height).data;
  if (drawn.every((value) => value === 0)) return { kind: 'undecodable' };
  return { kind: 'prepared', dataUrl: canvas.toDataURL('image/png') };
}

bridge.onTold(PREPARER_CHANNEL, (request, [port]) => {
  void prepare(request as PreparerRequest)
    .catch((error: unknown): PreparerReply => ({ kind: 'failed', errorClass: errorClassOf(error) }))
    .then((reply) => port?.postMessage(reply));
});
