import { expect, test } from 'vitest';
import { createPageRasters, type PageRaster } from './pageRasters.ts';

const drawn = (side: number): PageRaster => {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = side;
  return { canvas, target: { scale: 1, pixelRatio: 1 }, size: { width: side, height: side } };
};

test('drawings of hidden pages can be reused once, and the oldest are freed when there are too many', () => {
  const rasters = createPageRasters(250);
  const [first, second, third] = [drawn(10), drawn(10), drawn(10)];
  rasters.keep(1, first!);
  rasters.keep(2, second!);
  expect([rasters.take(1), rasters.take(1)]).toEqual([first, null]);
  rasters.keep(1, first!);
  rasters.keep(3, third!);
  expect([rasters.take(2), rasters.take(1), rasters.take(3)]).toEqual([null, first, third]);
  expect([second!.canvas.width, first!.canvas.width]).toEqual([0, 10]);
});
