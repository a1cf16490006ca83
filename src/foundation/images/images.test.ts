import { expect, test } from 'vitest';
import { exifOrientationTransform, readJpegOrientation } from './exifOrientation.ts';
import { readDisplayedImageDimensions } from './imageSize.ts';
import { sniffImageMime } from './imageType.ts';

/** Texts stand for their bytes. */
const bytesOf = (...parts: (string | number | number[])[]) =>
  Uint8Array.from(
    parts.flatMap((part) =>
      typeof part === 'string' ? Array.from(part, (char) => char.charCodeAt(0)) : part,
    ),
  );
const zeros = (count: number) => Array<number>(count).fill(0);

const png = bytesOf(0x89, 'PNG\r\n\u001a\n', zeros(8), [0, 0, 1, 0], [0, 0, 0, 9]);
const webp = (tag: string, ...rest: number[][]) => bytesOf('RIFF', zeros(4), 'WEBP', tag, ...rest, zeros(12));
const orientation = (value: number, type = 3) => [
  ...[0xff, 0xe1, 0, 34],
  ...bytesOf('Exif', 0, 0, 'MM', 0, 42, [0, 0, 0, 8], [0, 1]),
  ...[0x01, 0x12, 0, type, 0, 0, 0, 1, 0, value, 0, 0, 0, 0, 0, 0],
];
const frame = [0xff, 0xc2, 0, 17, 8, 0, 3, 0, 5];
const jpeg = (...segments: number[][]) => bytesOf(0xff, 0xd8, ...segments, zeros(12));
const icon = bytesOf(
  [0, 0, 1, 0, 3, 0],
  [16, 16, ...zeros(14)],
  [0, 0, ...zeros(6), 0, 0, 0, 0, 0, 0, 0, 0],
  [0, 0, ...zeros(6), png.length, 0, 0, 0, 54, 0, 0, 0],
  Array.from(png),
);

test.each([
  ['a PNG', png, 'image/png', { width: 256, height: 9 }],
  ['a GIF', bytesOf('GIF89a', [3, 0, 2, 0]), 'image/gif', { width: 3, height: 2 }],
  ['a lossy WebP', webp('VP8 ', zeros(10), [0xff, 0xff, 1, 0]), 'image/webp', { width: 16383, height: 1 }],
  [
    'a lossless WebP',
    webp('VP8L', zeros(5), [0xff, 0xff, 0xff, 0xff]),
    'image/webp',
    { width: 16384, height: 16384 },
  ],
  ['an extended WebP', webp('VP8X', zeros(8), [0, 0, 1, 4, 0, 0]), 'image/webp', { width: 65537, height: 5 }],
  ['a JPEG', jpeg([0xff, 0xff, 0xd0], frame), 'image/jpeg', { width: 5, height: 3 }],
  ['a JPEG on its side', jpeg(orientation(6), frame), 'image/jpeg', { width: 3, height: 5 }],
  ['a JPEG without a frame', jpeg([0xff, 0xda, 0, 4], frame), 'image/jpeg', null],
  ['an icon, whose largest picture counts', icon, null, { width: 256, height: 256 }],
  ['an SVG behind a byte order mark', bytesOf(0xef, 0xbb, 0xbf, '\n <?xml?><SVG/>'), 'image/svg+xml', null],
  ['a text about <svg', bytesOf('see <svg>'), null, null],
])('reads the type and size of %s', (_, bytes, type, size) => {
  expect([sniffImageMime(bytes), readDisplayedImageDimensions(bytes)]).toEqual([type, size]);
  // Data that is cut off anywhere must not cause an error.
  for (let length = 0; length < bytes.length; length++)
    readDisplayedImageDimensions(bytes.subarray(0, length));
});

test('an EXIF orientation counts only with a valid value and type', () => {
  const turns = [1, 6, 9].map((value) => readJpegOrientation(jpeg(orientation(value))));
  expect(turns).toEqual([1, 6, null]);
  expect(readJpegOrientation(jpeg(orientation(6, 4)))).toBeNull();
  expect(exifOrientationTransform(6)).toEqual({ quarterTurns: 3, mirrorAxis: null });
});
