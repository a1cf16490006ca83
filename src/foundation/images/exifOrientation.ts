import { textAt } from './imageType.ts';
import { jpegSegments } from './jpegSegments.ts';

export type ExifOrientation = 1 | 2 | 3 | 4 | 5 | 6 | 7 | 8;

const APPLICATION_SEGMENT = 0xe1;
const LITTLE_ENDIAN = 0x4949;
const BIG_ENDIAN = 0x4d4d;
const ORIENTATION = 0x0112;
const SHORT = 3;

export function readJpegOrientation(bytes: Uint8Array): ExifOrientation | null {
  for (const { marker, at, length } of jpegSegments(bytes)) {
    if (marker !== APPLICATION_SEGMENT || length < 8 || textAt(bytes, at + 4, at + 8) !== 'Exif') continue;
    const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    return readExifOrientation(view, at + 10, Math.min(at + 2 + length, bytes.length));
  }
  return null;
}

/** `start` is where the directory's header lies, and `end` where the segment does. */
export function readExifOrientation(view: DataView, start: number, end: number): ExifOrientation | null {
  if (start + 8 > end) return null;
  const order = view.getUint16(start);
  if (order !== LITTLE_ENDIAN && order !== BIG_ENDIAN) return null;
  const isLittle = order === LITTLE_ENDIAN;
  const directory = start + view.getUint32(start + 4, isLittle);
  if (directory + 2 > end) return null;
  const count = view.getUint16(directory, isLittle);
  for (let index = 0; index < count; index++) {
    const entry = directory + 2 + index * 12;
    if (entry + 12 > end) return null;
    if (view.getUint16(entry, isLittle) !== ORIENTATION) continue;
    const value = view.getUint16(entry + 8, isLittle);
    const isKnown = view.getUint16(entry + 2, isLittle) === SHORT && value >= 1 && value <= 8;
    return isKnown ? (value as ExifOrientation) : null;
  }
  return null;
}

export interface OrientationTransform {
  /** Counter-clockwise, and before the mirroring. */
  quarterTurns: 0 | 1 | 2 | 3;
  /** Axis by which the turned picture is mirrored: "vertical" swaps left and right. */
  mirrorAxis: 'vertical' | 'horizontal' | null;
}

const transforms: Readonly<Record<number, OrientationTransform>> = {
  2: { quarterTurns: 0, mirrorAxis: 'vertical' },
  3: { quarterTurns: 2, mirrorAxis: null },
  4: { quarterTurns: 0, mirrorAxis: 'horizontal' },
  5: { quarterTurns: 1, mirrorAxis: 'horizontal' },
  6: { quarterTurns: 3, mirrorAxis: null },
  7: { quarterTurns: 3, mirrorAxis: 'horizontal' },
  8: { quarterTurns: 1, mirrorAxis: null },
};

/** Null for a picture that is stored as it is shown. */
export const exifOrientationTransform = (orientation: number): OrientationTransform | null =>
  transforms[orientation] ?? null;
