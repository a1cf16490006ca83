import { expect, test } from 'vitest';
import { carriedSegmentsOf, reinsertJpegSegments } from './jpegMetadata.ts';

const segment = (marker: number, text: string) => [
  0xff,
  marker,
  0,
  text.length + 2,
  ...new TextEncoder().encode(text),
];
const jpeg = (...segments: number[][]) =>
  Uint8Array.from([0xff, 0xd8, ...segments.flat(), ...segment(0xda, 'scan')]);

test('an encoded JPEG gets back its own colour profile, but not its orientation', () => {
  const [header, profile, table] = [
    segment(0xe0, 'JFIF'),
    segment(0xe2, 'ICC_PROFILE wide'),
    segment(0xdb, 'table'),
  ];
  const carried = carriedSegmentsOf(jpeg(segment(0xe1, 'Exif turned'), profile, segment(0xe2, 'MPF')));
  const encoded = jpeg(header, segment(0xe2, 'ICC_PROFILE plain'), table);
  expect(reinsertJpegSegments(encoded, carried)).toEqual(jpeg(header, profile, table));
  expect(reinsertJpegSegments(encoded.slice(0, 14), carried)).toBeNull();
});
