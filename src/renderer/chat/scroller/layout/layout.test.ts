import { expect, test } from 'vitest';
import { planFirstFrame } from '../frame/firstFrame.ts';
import { measuredPart } from '../measuring/measuredPart.ts';
import { fixed, optionsOf, row, rowsOf } from '../testing/rows.ts';
import { reconcileRowModels } from './reconcileRows.ts';
import type { RowPart, VirtualRowModel } from './types.ts';

const [a, b] = [row('a', { revision: 2 }), row('b')];
const remainder = (...contributorRowIds: string[]): RowPart => ({
  kind: 'sibling-remainder',
  partId: 'rest',
  groupPx: 250,
  contributorRowIds,
});

test.each<[VirtualRowModel[], string]>([
  [[a, b, row('a')], 'duplicate virtual rowId "a"'],
  [[row('a', { revision: 1 }), b], 'row "a" revision moved backward from 2 to 1'],
  [[{ ...a, kind: 'timestamp' }, b], 'row "a" changed kind without advancing revision 2'],
  [[{ ...a, gapAfterPx: 4 }, b], 'row "a" changed gapAfterPx without advancing revision 2'],
  [[a, b, row('c', { parts: [measuredPart('x', 1), measuredPart('y', 1)] })], 'row "c" has 2 measured parts'],
])('refuses rows that break an invariant (%#)', (rows, text) => {
  expect(() => reconcileRowModels(planFirstFrame(optionsOf([a, b])).model, rows)).toThrow(text);
});

test('a sibling remainder fills what its contributors leave', () => {
  const heightWith = (part: RowPart) =>
    planFirstFrame(optionsOf([a, b, row('c', { parts: [fixed(4), part] })])).snapshot.geometry.heightAt(2);
  expect(heightWith(remainder('a', 'b'))).toBe(54);
  expect(() => heightWith(remainder('a', 'a'))).toThrow('has duplicate contributor "a"');
  expect(() => heightWith(remainder('z'))).toThrow('is missing contributor "z"');
  expect(() => heightWith(remainder('c'))).toThrow('cannot use derived contributor "c"');
});

test('forced rows and the row that sticks stay mounted outside the band', () => {
  const window = {
    overscanPx: 0,
    overscanRows: 1,
    forcedRowIds: ['r3', 'gone'],
    sticky: { rowIds: ['r10', 'r40'], epsilonPx: 0 },
  };
  const { snapshot } = planFirstFrame(optionsOf(rowsOf(50), { window }));
  expect(snapshot.rows.map(({ rowId, stickyBoundaryHeightPx }) => [rowId, stickyBoundaryHeightPx])).toEqual([
    ['r3', undefined],
    ['r40', 1000],
    ['r48', undefined],
    ['r49', undefined],
  ]);
});
