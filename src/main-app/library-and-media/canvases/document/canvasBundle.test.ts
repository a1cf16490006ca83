import { gzipSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { CanvasBundleTooLargeError, decodeCanvasBundle, gunzipCanvasBundle } from './canvasBundle.ts';

const bundle = JSON.stringify({ version: 1, script: 'draw("ü")' });
const cases: [string, Uint8Array, errorClass: string][] = [
  ['an empty file', new Uint8Array(), 'empty'],
  ['a bundle of another version', gzipSync('{"version":2}'), 'invalid-bundle'],
  [
    'a bundle with a broken letter',
    gzipSync(Buffer.from(bundle, 'latin1')),
    'TypeError (ERR_ENCODING_INVALID_ENCODED_DATA)',
  ],
];

test.each(cases)('%s is no canvas', async (_, packed, errorClass) =>
  expect(await decodeCanvasBundle(packed)).toEqual({ isDecoded: false, errorClass }),
);

test('a canvas is read as it was written', async () =>
  expect(await decodeCanvasBundle(gzipSync(bundle))).toEqual({ isDecoded: true, bundleJsonText: bundle }));

test('a file that unpacks to more than the limit is refused', () =>
  expect(gunzipCanvasBundle(gzipSync(Buffer.alloc(100_000)), 50_000)).rejects.toThrow(
    CanvasBundleTooLargeError,
  ));
