export interface JpegSegment {
  marker: number;
  /** Index of the marker's first byte. */
  at: number;
  /** Length of the segment after its marker. */
  length: number;
}

const START_OF_SCAN = 0xda;
/** Markers that stand alone, without a length: the restarts, the start and end of the image, and a reserved one. */
const isStandalone = (marker: number) => marker === 0x01 || (marker >= 0xd0 && marker <= 0xd9);

/** The segments before the picture's own data. Ends early where the data make no sense. */
export function* jpegSegments(bytes: Uint8Array): Generator<JpegSegment> {
  if (bytes[0] !== 0xff || bytes[1] !== 0xd8) return;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  let at = 2;
  while (at + 4 <= bytes.length) {
    const marker = view.getUint8(at + 1);
    if (view.getUint8(at) !== 0xff || marker === 0xff) {
      at += 1;
      continue;
    }
    if (isStandalone(marker)) {
      at += 2;
      continue;
    }
    if (marker === START_OF_SCAN) return;
    const length = view.getUint16(at + 2);
    if (length < 2) return;
    yield { marker, at, length };
    at += 2 + length;
  }
}
