import { textAt } from '../../../foundation/images/imageType.ts';
import { type JpegSegment, jpegSegments } from '../../../foundation/images/jpegSegments.ts';

const [APP0, APP2, START_OF_SCAN] = [0xe0, 0xe2, 0xda];

const endOf = ({ at, length }: JpegSegment) => at + 2 + length;

const isColourProfile = (bytes: Uint8Array, { marker, at }: JpegSegment) =>
  marker === APP2 && textAt(bytes, at + 4, at + 15) === 'ICC_PROFILE';

/** Only the colour profile travels with the pixels. EXIF would turn them again, and may say where they were taken. */
export const carriedSegmentsOf = (head: Uint8Array): Uint8Array[] =>
  [...jpegSegments(head)]
    .filter((segment) => isColourProfile(head, segment))
    .map((segment) => head.subarray(segment.at, endOf(segment)));

/** The carried segments take the place of the encoder's own of their kind. Null if the data isn't a JPEG. */
export function reinsertJpegSegments(encoded: Uint8Array, carried: readonly Uint8Array[]): Uint8Array | null {
  if (carried.length === 0) return encoded;
  const segments = [...jpegSegments(encoded)];
  const last = segments.at(-1);
  if (!last || encoded[endOf(last) + 1] !== START_OF_SCAN) return null;
  const own = segments
    .filter((segment) => !isColourProfile(encoded, segment))
    .map((segment) => encoded.subarray(segment.at, endOf(segment)));
  const leading = segments[0]?.marker === APP0 ? own.splice(0, 1) : [];
  const parts = [encoded.subarray(0, 2), ...leading, ...carried, ...own, encoded.subarray(endOf(last))];

  const joined = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let at = 0;
  for (const part of parts) {
    joined.set(part, at);
    at += part.length;
  }
  return joined;
}
