import type { Pictures } from '../../desktop-runtime/contract/pictures.ts';
import { clamp } from '../../foundation/clamp.ts';
import { number, text } from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcNullable, rpcObject } from '../../foundation/validate/rpcValidator.ts';
import type { ImageSize } from '../../foundation/images/imageSize.ts';
import { sniffImageMime } from '../../foundation/images/imageType.ts';
import type { RunDecode } from './decodeLimiter.ts';
import { areaOf, readClaimedSize, readJpegFacts } from './imageSizes.ts';
import { dataUrlOf, MOST_IMAGE_BYTES, MOST_IMAGE_PIXELS, readDataUrl } from './previewImage.ts';

/** The copy for a display scale. Without a data URL, the source itself is used. */
export const cardImage = rpcObject({ scale: number, dataUrl: rpcNullable(text) });
export type CardImage = Checked<typeof cardImage>;

export type CardImagePlan = { noCopyAt: number } | { target: ImageSize; ratio: number };

export interface ImageWork {
  largestScaleFactor(): number;
  runDecode: RunDecode;
  pictures: Pick<Pictures, 'decode'>;
}

const CARD_BOX = { width: 240, height: 160 };
/** A copy of a smaller picture would save next to nothing. */
const LEAST_CHARACTERS = 4096;
/** Each scan is a pass over the whole picture, and costs its file only a few bytes. */
const MOST_JPEG_SCANS = 32;

/** In steps of a half, so that a slightly different display doesn't renew every copy. */
export const normalizedScale = (scale: number): number => clamp(Math.ceil((scale || 1) * 2) / 2, 1, 3);

/** Null for a picture that is not to be decoded. */
export function planCardImage(dataUrl: string, largestScaleFactor: () => number): CardImagePlan | null {
  const bytes = dataUrl.length < LEAST_CHARACTERS ? undefined : readDataUrl(dataUrl)?.bytes;
  if (!bytes || bytes.length > MOST_IMAGE_BYTES) return null;
  const isJpeg = sniffImageMime(bytes) === 'image/jpeg';
  if (isJpeg && (readJpegFacts(bytes)?.scans ?? Infinity) > MOST_JPEG_SCANS) return null;
  const size = readClaimedSize(bytes);
  if (!size || areaOf(size) <= 0 || areaOf(size) > MOST_IMAGE_PIXELS) return null;

  const scale = normalizedScale(largestScaleFactor());
  const shrink = scale * Math.max(CARD_BOX.width / size.width, CARD_BOX.height / size.height);
  if (shrink >= 1) return { noCopyAt: scale };
  const target = { width: Math.round(size.width * shrink), height: Math.round(size.height * shrink) };
  return { target, ratio: scale };
}

export async function makeCardImage(
  source: string,
  { largestScaleFactor, runDecode, pictures }: ImageWork,
): Promise<CardImage | 'no-room' | 'decode-failed'> {
  const plan = planCardImage(source, largestScaleFactor);
  if (!plan || 'noCopyAt' in plan) return { scale: normalizedScale(largestScaleFactor()), dataUrl: null };

  const copying = runDecode(async () => {
    const file = readDataUrl(source);
    const picture = file && (await pictures.decode(file.bytes));
    if (!picture) return null;
    // Only a JPEG is sure to have no transparency.
    const format = file.type === 'image/jpeg' ? 'jpeg' : 'png';
    const copy = picture.resize(plan.target.width, plan.target.height, 'best');
    return dataUrlOf(`image/${format}`, await copy.encode(format, 82));
  }, source.length);
  if (!copying) return 'no-room';
  const dataUrl = await copying.catch(() => null);
  if (dataUrl === null) return 'decode-failed';
  return { scale: plan.ratio, dataUrl: dataUrl.length < source.length ? dataUrl : null };
}
