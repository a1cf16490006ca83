import { PREVIEW_RENDITION_MAX_EDGE } from '../../../contracts/host/imageRendition.ts';
import {
  exifOrientationTransform,
  readExifOrientation,
  readJpegOrientation,
} from '../../../foundation/images/exifOrientation.ts';
import { fitLongEdge } from '../../../foundation/images/fitSize.ts';
import { findJpegFrameHeader, readDisplayedImageDimensions } from '../../../foundation/images/imageSize.ts';
import { sniffImageMime, textAt, viewOf } from '../../../foundation/images/imageType.ts';
import { mediaTypeOf } from '../../../foundation/model/files/fileKinds.ts';
import { drawOriented } from './drawOriented.ts';
import { carriedSegmentsOf, reinsertJpegSegments } from './jpegMetadata.ts';

const HEAD_BYTES = 512 * 1024;
const QUALITY = 0.82;
const LARGEST_PNG_BYTES = 1_048_576;
/** The host is quick with smaller pictures. */
const LEAST_PNG_PIXELS = 2_000_000;
/** A small file can claim a size that would take the page down. The host refuses it. */
const MOST_PIXELS = 100_000_000;

const bytesOf = async (blob: Blob) => new Uint8Array(await blob.arrayBuffer());

/** A small upright copy of a picture that is being staged. Null leaves it to the host. */
export async function makePreviewRendition(filename: string, file: Blob): Promise<Uint8Array | null> {
  const type = mediaTypeOf(filename);
  if (type !== 'image/jpeg' && type !== 'image/png') return null;
  const head = await bytesOf(file.slice(0, HEAD_BYTES));
  if (sniffImageMime(head) !== type) return null;
  return type === 'image/jpeg' ? previewOfJpeg(file, head) : previewOfPng(file, head);
}

async function previewOfJpeg(file: Blob, head: Uint8Array): Promise<Uint8Array | null> {
  const at = findJpegFrameHeader(head);
  // The profile of a grey or four-colour picture wouldn't fit the three channels that a canvas writes.
  if (at === null || head[at + 9] !== 3) return null;
  const [height, width] = [viewOf(head).getUint16(at + 5), viewOf(head).getUint16(at + 7)];
  if (width * height === 0 || width * height > MOST_PIXELS) return null;
  const size = fitLongEdge({ width, height }, PREVIEW_RENDITION_MAX_EDGE);
  const canvas = await drawOriented(file, size, exifOrientationTransform(readJpegOrientation(head) ?? 1));
  if (!canvas) return null;
  const encoded = await bytesOf(await canvas.convertToBlob({ type: 'image/jpeg', quality: QUALITY }));
  return reinsertJpegSegments(encoded, carriedSegmentsOf(head));
}

/** Null for an animation, which a still would spoil, and where the head ends before the pixels begin. */
function readPngOrientation(head: Uint8Array): number | null {
  const view = viewOf(head);
  let orientation = 1;
  for (let at = 8; at + 8 <= head.length; at += 12 + view.getUint32(at)) {
    const chunk = textAt(head, at + 4, at + 8);
    if (chunk === 'IDAT') return orientation;
    if (chunk === 'acTL') return null;
    if (chunk === 'eXIf')
      orientation =
        readExifOrientation(view, at + 8, Math.min(at + 8 + view.getUint32(at), head.length)) ?? 1;
  }
  return null;
}

/** Here the browser's decoder turns the picture. */
async function previewOfPng(file: Blob, head: Uint8Array): Promise<Uint8Array | null> {
  const stored = readDisplayedImageDimensions(head);
  const orientation = readPngOrientation(head);
  const pixels = stored ? stored.width * stored.height : 0;
  if (!stored || orientation === null || pixels < LEAST_PNG_PIXELS || pixels > MOST_PIXELS) return null;
  const size = fitLongEdge(stored, PREVIEW_RENDITION_MAX_EDGE);
  const [resizeWidth, resizeHeight] =
    orientation >= 5 ? [size.height, size.width] : [size.width, size.height];
  const bitmap = await createImageBitmap(file, { resizeWidth, resizeHeight, resizeQuality: 'high' });
  try {
    const canvas = new OffscreenCanvas(resizeWidth, resizeHeight);
    const context = canvas.getContext('2d', { colorSpace: 'display-p3' });
    if (!context) return null;
    context.drawImage(bitmap, 0, 0);
    const png = await canvas.convertToBlob({ type: 'image/png' });
    return await bytesOf(
      png.size > LARGEST_PNG_BYTES
        ? await canvas.convertToBlob({ type: 'image/webp', quality: QUALITY })
        : png,
    );
  } finally {
    bitmap.close();
  }
}
