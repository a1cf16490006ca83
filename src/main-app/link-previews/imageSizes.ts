import { attemptSync } from '../../foundation/attemptSync.ts';
import { type ImageSize, readDisplayedImageDimensions } from '../../foundation/images/imageSize.ts';
import { sniffImageMime, viewOf } from '../../foundation/images/imageType.ts';

export const areaOf = (size: ImageSize | null): number => (size ? size.width * size.height : 0);

const BITMAP_HEADER_LENGTHS = [40, 108, 124];

/** The largest size that an ICO or CUR file claims anywhere: its directory may understate what a decoder will meet. */
export function readIconFileSize(bytes: Uint8Array): ImageSize | null {
  if (bytes.length < 6) return null;
  const view = viewOf(bytes);
  const count = view.getUint16(4, true);
  if (view.getUint16(0, true) !== 0 || ![1, 2].includes(view.getUint16(2, true))) return null;
  if (bytes.length < 6 + 16 * count) return null;

  let largest: ImageSize | null = null;
  for (let at = 6; at < 6 + 16 * count; at += 16) {
    const listed = { width: view.getUint8(at) || 256, height: view.getUint8(at + 1) || 256 };
    const start = view.getUint32(at + 12, true);
    for (const size of [listed, readEmbeddedSize(bytes.subarray(start, start + 24))])
      if (areaOf(size) > areaOf(largest)) largest = size;
  }
  return largest;
}

function readEmbeddedSize(head: Uint8Array): ImageSize | null {
  if (sniffImageMime(head) === 'image/png') return readDisplayedImageDimensions(head);
  const view = viewOf(head);
  if (head.length < 12 || !BITMAP_HEADER_LENGTHS.includes(view.getUint32(0, true))) return null;
  // The height counts the mask too.
  return { width: Math.abs(view.getInt32(4, true)), height: Math.abs(view.getInt32(8, true)) >> 1 };
}

export interface JpegFacts {
  size: ImageSize;
  isProgressive: boolean;
  components: number;
  scans: number;
}

const [BASELINE, EXTENDED, PROGRESSIVE] = [0xc0, 0xc1, 0xc2];
const [TEMPORARY, START_OF_IMAGE, END_OF_IMAGE, START_OF_SCAN] = [0x01, 0xd8, 0xd9, 0xda];
const isRestart = (marker: number) => marker >= 0xd0 && marker <= 0xd7;
const isFrameHeader = (marker: number) => marker >> 4 === 0xc && ![0xc4, 0xc8, 0xcc].includes(marker);

/** Strict, where the readers of the user's own files are lenient: null for all but a plain, well-formed file. */
export function readJpegFacts(bytes: Uint8Array): JpegFacts | null {
  if (bytes.length < 4 || bytes[0] !== 0xff || bytes[1] !== START_OF_IMAGE) return null;
  const view = viewOf(bytes);
  let frame: Omit<JpegFacts, 'scans'> | null = null;
  let scans = 0;
  for (let at = 2; at < bytes.length; ) {
    if (bytes[at] !== 0xff) return null;
    while (bytes[at] === 0xff) at++;
    const marker = bytes[at++];
    if (marker === END_OF_IMAGE) break;
    if (marker === undefined || at + 2 > bytes.length) return null;
    if (marker === TEMPORARY || marker === START_OF_IMAGE || isRestart(marker)) return null;
    const length = view.getUint16(at);
    if (length < 2 || at + length > bytes.length) return null;

    if (isFrameHeader(marker)) {
      if (frame || ![BASELINE, EXTENDED, PROGRESSIVE].includes(marker) || length < 8) return null;
      const components = view.getUint8(at + 7);
      if (view.getUint8(at + 2) !== 8 || ![1, 3, 4].includes(components)) return null;
      const size = { width: view.getUint16(at + 5), height: view.getUint16(at + 3) };
      frame = { size, isProgressive: marker === PROGRESSIVE, components };
    }
    at += length;
    if (marker !== START_OF_SCAN) continue;
    if (!frame) return null;
    scans++;
    at = endOfScan(bytes, at);
  }
  return frame && scans > 0 ? { ...frame, scans } : null;
}

function endOfScan(bytes: Uint8Array, start: number): number {
  for (let at = bytes.indexOf(0xff, start); at >= 0; at = bytes.indexOf(0xff, at + 1)) {
    const next = bytes[at + 1] ?? 0;
    if (next !== 0 && !isRestart(next)) return at;
  }
  return bytes.length;
}

/** What a decoder would have to hold, by the bytes alone. Null where the format doesn't tell. */
export function readClaimedSize(bytes: Uint8Array): ImageSize | null {
  const size = attemptSync(() =>
    sniffImageMime(bytes) ? readDisplayedImageDimensions(bytes) : readIconFileSize(bytes),
  );
  return size.ok ? size.value : null;
}
