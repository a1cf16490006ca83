import { errorLogTag } from '../../foundation/errors/errorText.ts';
import { fitLongEdge } from '../../foundation/images/fitSize.ts';
import { type ImageSize, readDisplayedImageDimensions } from '../../foundation/images/imageSize.ts';
import { sniffImageMime } from '../../foundation/images/imageType.ts';

const MAX_IMAGE_BYTES = 3.5 * 1024 * 1024;
const MAX_EDGE = 2000;
const MIN_SIDE = 64;
const SHRINK_FACTOR = 0.8;
/** A small file can unpack to gigabytes. */
const MAX_INPUT_PIXELS = 100_000_000;
const JPEG_QUALITIES = [85, 75, 60, 45];

const FORMATS = {
  'image/png': 'png',
  'image/jpeg': 'jpeg',
  'image/gif': 'gif',
  'image/webp': 'webp',
} as const;
type RasterType = keyof typeof FORMATS;

export interface PreparedImage {
  data: Uint8Array;
  mimeType: RasterType;
  reencoded?: true;
}

export type JpegReport =
  | { kind: 'converted' | 'size_mismatch'; quality: number }
  | { kind: 'no_smaller_jpeg' }
  | { kind: 'encode_failed'; error: string };

export interface ImageOptions {
  /** A larger PNG is sent as a JPEG, where that helps. */
  pngByteBudgetBytes?: number;
  convertUnsupportedModelFormatsToPng?: boolean;
  report?(outcome: JpegReport): void;
}

interface Picture {
  bytes: Uint8Array;
  type: RasterType;
  fitted: ImageSize;
  needsResize: boolean;
}

function pictureOf(bytes: Uint8Array): Picture {
  const type = sniffImageMime(bytes);
  const size = readDisplayedImageDimensions(bytes);
  if (type === null || type === 'image/svg+xml' || size === null)
    throw new Error('The image is damaged or of an unsupported format.');
  const fitted = fitLongEdge(size, MAX_EDGE);
  return { bytes, type, fitted, needsResize: fitted.width !== size.width || fitted.height !== size.height };
}

/** Turns the image upright and resizes it. Takes the first frame of an animation. */
async function decode(bytes: Uint8Array, size: ImageSize) {
  // The codec is large, and most reads are of text.
  const { default: sharp } = await import('sharp');
  return sharp(bytes, { limitInputPixels: MAX_INPUT_PIXELS })
    .autoOrient()
    .resize({ ...size, fit: 'fill' });
}

async function fitWithinLimits(picture: Picture, options: ImageOptions): Promise<PreparedImage> {
  const { bytes, type, needsResize } = picture;
  const mimeType = options.convertUnsupportedModelFormatsToPng && type !== 'image/jpeg' ? 'image/png' : type;
  if (!needsResize && bytes.length <= MAX_IMAGE_BYTES && mimeType === type) return { data: bytes, mimeType };
  const shrink = (side: number) => Math.max(MIN_SIDE, Math.round(side * SHRINK_FACTOR));
  for (let size = picture.fitted; ; size = { width: shrink(size.width), height: shrink(size.height) }) {
    const data = await (await decode(bytes, size)).toFormat(FORMATS[mimeType]).toBuffer();
    if (data.length <= MAX_IMAGE_BYTES || Math.min(size.width, size.height) <= MIN_SIDE)
      return { data, mimeType, reencoded: true };
  }
}

/** The best JPEG within the budget; failing that the smallest, if it beats what would be sent otherwise. */
async function findJpeg(
  { bytes, fitted }: Picture,
  budget: number,
  bytesOtherwise: number,
  { report }: ImageOptions,
) {
  let smallest: { data: Uint8Array; quality: number } | undefined;
  for (const quality of JPEG_QUALITIES) {
    // A JPEG has no transparency, and on white or black, a drawing in that colour would be gone.
    const flat = (await decode(bytes, fitted)).flatten({ background: 'grey' });
    const { data, info } = await flat.jpeg({ quality }).toBuffer({ resolveWithObject: true });
    if (info.width !== fitted.width || info.height !== fitted.height)
      report?.({ kind: 'size_mismatch', quality });
    else if (data.length <= budget) return { data, quality };
    else if (data.length < (smallest?.data.length ?? Infinity)) smallest = { data, quality };
  }
  const length = smallest?.data.length ?? Infinity;
  return length <= MAX_IMAGE_BYTES && length < bytesOtherwise ? smallest : undefined;
}

async function fitWithinBudget(png: Picture, budget: number, options: ImageOptions): Promise<PreparedImage> {
  const plain = await fitWithinLimits(png, options);
  if (plain.data.length <= budget) return plain;
  try {
    const jpeg = await findJpeg(png, budget, plain.data.length, options);
    options.report?.(jpeg ? { kind: 'converted', quality: jpeg.quality } : { kind: 'no_smaller_jpeg' });
    if (jpeg) return { data: jpeg.data, mimeType: 'image/jpeg', reencoded: true };
  } catch (error) {
    options.report?.({ kind: 'encode_failed', error: errorLogTag(error) });
  }
  return plain;
}

/** An image within the size and byte limits of a model. One that already fits keeps its bytes. */
export async function prepareImageForModel(
  bytes: Uint8Array,
  options: ImageOptions = {},
): Promise<PreparedImage> {
  const budget = options.pngByteBudgetBytes;
  if (budget !== undefined && !(Number.isSafeInteger(budget) && budget > 0))
    throw new RangeError('pngByteBudgetBytes must be a positive whole number.');
  const picture = pictureOf(bytes);
  return budget !== undefined && picture.type === 'image/png'
    ? fitWithinBudget(picture, Math.min(budget, MAX_IMAGE_BYTES), options)
    : fitWithinLimits(picture, options);
}
