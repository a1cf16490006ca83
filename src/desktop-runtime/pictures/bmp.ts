import { setImmediate as pause } from 'node:timers/promises';
import type { Raster } from './raster.ts';

const FILE_HEADER_BYTES = 14;
const MASKS_AT = 54;
const PLAIN = 0;
const RUNS_OF_BYTES = 1;
const RUNS_OF_HALF_BYTES = 2;
const WITH_MASKS = 3;
/** Both come from OS/2: the first has short fields, and the second packs in ways of its own. */
const FIRST_OS2_HEADER_BYTES = 12;
const SECOND_OS2_HEADER_BYTES = 64;
/** A run takes two bytes and has at most 255 pixels. A tiny file mustn't cost the time and memory of a large picture. */
const MOST_PIXELS_PER_BYTE = 128;
/** Runs are unpacked in one go. */
const MOST_PACKED_PIXELS = 16_000_000;
/** All other work of this process waits while so many are decoded. */
const PIXELS_AT_ONCE = 500_000;

export const isBmp = (bytes: Uint8Array): boolean => bytes[0] === 0x42 && bytes[1] === 0x4d;

interface Form {
  width: number;
  height: number;
  depth: number;
}

/** The palette's indexes, a byte each, from runs of equal pixels. What is skipped has the first colour. */
function unpackRuns(runs: Uint8Array, { width, height, depth }: Form): Uint8Array {
  const indexes = new Uint8Array(width * height);
  const indexIn = (byte: number, nth: number) => {
    if (depth === 8) return byte;
    return nth % 2 === 0 ? byte >> 4 : byte & 15;
  };
  let [at, x, y] = [0, 0, 0];
  // A run that goes on beyond the line's end must cost no time: a file can be full of them.
  const put = (count: number, byteOf: (nth: number) => number) => {
    for (let nth = 0; nth < count && x < width; nth++) indexes[y * width + x++] = indexIn(byteOf(nth), nth);
  };
  while (at + 1 < runs.length && y < height) {
    const [count, value] = [runs[at]!, runs[at + 1]!];
    at += 2;
    if (count > 0) put(count, () => value);
    else if (value === 0) [x, y] = [0, y + 1];
    else if (value === 1) break;
    else if (value === 2) {
      x += runs[at] ?? 0;
      y += runs[at + 1] ?? 0;
      at += 2;
    } else {
      const perByte = 8 / depth;
      put(value, (nth) => runs[at + Math.floor(nth / perByte)] ?? 0);
      at += Math.ceil(value / perByte / 2) * 2;
    }
  }
  return indexes;
}

/** The image library has no reader for bitmaps. Throws for one that is damaged or too large. */
export async function decodeBmp(bytes: Uint8Array, mostPixels: number): Promise<Raster> {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const word = (at: number) => view.getUint32(at, true);
  const short = (at: number) => view.getUint16(at, true);
  const [pixelsAt, headerBytes] = [word(10), word(14)];
  const isShort = headerBytes === FIRST_OS2_HEADER_BYTES;
  const [width, signedHeight, depth] = isShort
    ? [short(18), short(20), short(24)]
    : [view.getInt32(18, true), view.getInt32(22, true), short(28)];
  const packing = isShort ? PLAIN : word(30);
  const height = Math.abs(signedHeight);
  const rowBytes = Math.ceil((width * depth) / 32) * 4;
  const hasRuns =
    (packing === RUNS_OF_BYTES && depth === 8) || (packing === RUNS_OF_HALF_BYTES && depth === 4);
  const hasMasks = packing === WITH_MASKS && headerBytes !== SECOND_OS2_HEADER_BYTES;
  const isKnown =
    (isShort || headerBytes >= 40) &&
    (packing === PLAIN || hasRuns || hasMasks) &&
    [1, 4, 8, 16, 24, 32].includes(depth);
  const leastBytes = hasRuns ? (width * height) / MOST_PIXELS_PER_BYTE : rowBytes * height;
  const limit = hasRuns ? Math.min(mostPixels, MOST_PACKED_PIXELS) : mostPixels;
  const fits = width * height <= limit && pixelsAt + leastBytes <= bytes.length;
  if (!isKnown || !fits || width < 1 || height < 1) throw new RangeError('not a readable bitmap');

  const ownMasks = () => [0, 4, 8, 12].map((at) => (at < 12 || headerBytes >= 56 ? word(MASKS_AT + at) : 0));
  const plainMasks = depth === 16 ? [0x7c00, 0x3e0, 0x1f, 0] : [0xff0000, 0xff00, 0xff, 0];
  const masks = hasMasks ? ownMasks() : plainMasks;
  const paletteAt = FILE_HEADER_BYTES + headerBytes;
  const tripleAt = (at: number) => short(at) | (view.getUint8(at + 2) << 16);
  const colourOf = (index: number) =>
    isShort ? tripleAt(paletteAt + index * 3) : word(paletteAt + index * 4);
  const unpacked = hasRuns ? unpackRuns(bytes.subarray(pixelsAt), { width, height, depth }) : null;
  const colourAt = (line: number, x: number) => {
    if (unpacked) return colourOf(unpacked[line * width + x]!);
    const at = pixelsAt + rowBytes * line + Math.floor((x * depth) / 8);
    if (depth === 32) return word(at);
    if (depth === 24) return tripleAt(at);
    if (depth === 16) return short(at);
    return colourOf((view.getUint8(at) >> (8 - depth - ((x * depth) % 8))) & ((1 << depth) - 1));
  };

  const data = new Uint8Array(width * height * 4);
  for (let pixel = 0; pixel < width * height; pixel++) {
    if (pixel % PIXELS_AT_ONCE === PIXELS_AT_ONCE - 1) await pause();
    const y = Math.floor(pixel / width);
    // Rows run from the bottom up, unless the height is negative.
    const colour = colourAt(signedHeight < 0 ? y : height - 1 - y, pixel % width);
    for (let channel = 0; channel < 4; channel++) {
      const mask = masks[channel];
      data[pixel * 4 + channel] = mask ? Math.round((((colour & mask) >>> 0) / mask) * 255) : 255;
    }
  }
  return { width, height, data };
}
