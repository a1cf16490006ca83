import { expect, test } from 'vitest';
import { designHalf } from '../design/space.ts';
import { outlineSpanTable } from './spanTable.ts';

test('an outline’s full width and its free width around the middle are known at each height', () => {
  // A wide bar on a narrow foot that stands right of the middle.
  const [left, right, foot] = [designHalf - 100, designHalf + 100, designHalf + 20];
  const { spanAt, outerAt, ...ends } = outlineSpanTable([
    [left, 0],
    [right, 0],
    [right, 80],
    [right, 160],
    [foot, 160],
    [foot, 80],
    [left, 80],
  ]);
  expect(ends).toEqual({ top: 0, bottom: 160 });
  expect([spanAt(40), outerAt(40)]).toEqual([
    [left, right],
    [left, right],
  ]);
  expect([spanAt(120), outerAt(120)]).toEqual([
    [designHalf, foot],
    [foot, right],
  ]);
  expect(outerAt(-50)).toEqual([left, right]);
});
