import { expect, test } from 'vitest';
import { contoursOf } from './contours.ts';
import { signedArea } from './polygons.ts';

const grid = { x0: -3.03, y0: -2.02, step: 0.1, nx: 60, ny: 40 };
const tolerance = { deviation: 0.002, edge: 0.2 };

/** A ring beside a disc; they meet at a point where cells are saddles. */
const field = (x: number, y: number) =>
  Math.min(Math.abs(Math.hypot(x + 1, y) - 0.7) - 0.3, Math.hypot(x - 1, y) - 1 + 0.001);

test('outlines follow the shape, holes run the other way, and no part of it is lost', () => {
  const areas = contoursOf(field, grid, tolerance).map(signedArea);
  const holes = areas.filter((area) => area < 0);
  expect(holes).toHaveLength(1);
  expect(holes[0]).toBeCloseTo(-Math.PI * 0.4 ** 2, 2);
  expect(areas.reduce((sum, area) => sum + area, 0)).toBeCloseTo(Math.PI * (1 + 1 - 0.4 ** 2), 1);
});
