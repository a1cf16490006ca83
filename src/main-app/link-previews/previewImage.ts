import type { FetchResource, FetchResult } from '../link-fetch/followRedirects.ts';
import { type FetchMissReason, isSuccess, missReasonOf } from './fetchFailures.ts';
import { areaOf, readClaimedSize } from './imageSizes.ts';

export interface ImageMiss {
  kind: 'miss';
  reason: 'no-image' | 'image-http' | 'image-type' | 'image-cap' | FetchMissReason;
}

export type ImageOutcome = { kind: 'image'; dataUrl: string } | ImageMiss;

export const MOST_IMAGE_BYTES = 5 * 1024 * 1024;
export const MOST_ICON_BYTES = 256 * 1024;
/** A small file can claim a huge picture, and each pixel takes four bytes of whoever shows it. */
export const MOST_IMAGE_PIXELS = 40_000_000;

/** Without SVG: the page draws it itself, and a drawing of 2 kB can keep it busy for good. */
const IMAGE_TYPES = ['png', 'jpeg', 'webp', 'gif', 'avif', 'x-icon', 'vnd.microsoft.icon'].map(
  (subtype) => `image/${subtype}`,
);

export const mediaTypeOf = (contentType = ''): string =>
  (contentType.split(';', 1)[0] ?? '').trim().toLowerCase();

export const dataUrlOf = (type: string, bytes: Uint8Array): string =>
  `data:${type};base64,${Buffer.from(bytes).toString('base64')}`;

export function readDataUrl(dataUrl: string): { type: string; bytes: Buffer<ArrayBuffer> } | null {
  const [head, type] = /^data:([^;,]+);base64,/.exec(dataUrl) ?? [];
  return head && type ? { type, bytes: Buffer.from(dataUrl.slice(head.length), 'base64') } : null;
}

export async function fetchPreviewImageDataUrl(
  url: string,
  fetchResource: FetchResource,
  maxBytes = MOST_IMAGE_BYTES,
): Promise<ImageOutcome> {
  const miss = (reason: ImageMiss['reason']): ImageMiss => ({ kind: 'miss', reason });
  let result: FetchResult;
  try {
    result = await fetchResource(url, { maxBytes, accept: IMAGE_TYPES.join(',') });
  } catch (failure) {
    return miss(missReasonOf(failure));
  }
  const { statusCode, headers, body } = result;
  if (!isSuccess(statusCode)) return miss('image-http');
  const type = mediaTypeOf(headers['content-type']);
  if (!IMAGE_TYPES.includes(type) || body.length === 0) return miss('image-type');
  if (body.length > maxBytes || areaOf(readClaimedSize(body)) > MOST_IMAGE_PIXELS) return miss('image-cap');
  return { kind: 'image', dataUrl: dataUrlOf(type, body) };
}
