import { expect, test } from 'vitest';
import { prepareSvgForExport } from './drawPng.ts';

const svg = '<svg xmlns="http://www.w3.org/2000/svg" style="max-width:100%"/>';

test.each([
  [svg, 300, 100, [600, 200]],
  [svg, 10_000, 1, [4096, 1]],
  [svg, 0, 100, undefined],
  ['<p/>', 100, 100, undefined],
])('%s of %i by %i is exported as %j', (svg, width, height, pixels) => {
  const image = prepareSvgForExport({ svg, size: { width, height }, fontFamily: 'serif' });
  expect(image && [image.pixelWidth, image.pixelHeight]).toEqual(pixels);
});
