import type { Raster } from './raster.ts';

const FILE_HEADER_BYTES = 14;
const MASKS_AT = 54;
const PLAIN = 0;
const WITH_MASKS = 3;

export const isBmp = (bytes: Uint8Array): boolean => bytes[0] === 0x42 && bytes[1] === 0x4d;

/** The image library has no reader for bitmaps. Throws for one that is damaged, run-length packed or too large. */
export function decodeBmp(bytes: Uint8Array, mostPixels: number): Raster {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const word = (at: number) => view.getUint32(at, true);
  const [pixelsAt, headerBytes, packing] = [word(10), word(14), word(30)];
  const [width, signedHeight] = [view.getInt32(18, true), view.getInt32(22, true)];
  const height = Math.abs(signedHeight);
  const depth = view.getUint16(28, true);
  const rowBytes = Math.ceil((width * depth) / 32) * 4;
  const isKnown =
    headerBytes >= 40 && [PLAIN, WITH_MASKS].includes(packing) && [1, 4, 8, 16, 24, 32].includes(depth);
  const fits = width * height <= mostPixels && pixelsAt + rowBytes * height <= bytes.length;
  if (!isKnown || !fits || width < 1 || height < 1) throw new RangeError('not a readable bitmap');

  const ownMasks = () => [0, 4, 8, 12].map((at) => (at < 12 || headerBytes >= 56 ? word(MASKS_AT + at) : 0));
  const plainMasks = depth === 16 ? [0x7c00, 0x3e0, 0x1f, 0] : [0xff0000, 0xff00, 0xff, 0];
  const masks = packing === WITH_MASKS ? ownMasks() : plainMasks;
  const colourAt = (row: number, x: number) => {
    const at = row + Math.floor((x * depth) / 8);
    if (depth === 32) return word(at);
    if (depth === 24) return view.getUint16(at, true) | (view.getUint8(at + 2) << 16);
    if (depth === 16) return view.getUint16(at, true);
    const index = (view.getUint8(at) >> (8 - depth - ((x * depth) % 8))) & ((1 << depth) - 1);
    return word(FILE_HEADER_BYTES + headerBytes + index * 4);
  };

  const data = new Uint8Array(width * height * 4);
  for (let y = 0; y < height; y++) {
    // Rows run from the bottom up, unless the height is negative.
    const row = pixelsAt + rowBytes * (signedHeight < 0 ? y : height - 1 - y);
    for (let x = 0; x < width; x++) {
      const colour = colourAt(row, x);
      for (let channel = 0; channel < 4; channel++) {
        const mask = masks[channel];
        data[(y * width + x) * 4 + channel] = mask ? Math.round((((colour & mask) >>> 0) / mask) * 255) : 255;
      }
    }
  }
  return { width, height, data };
}
