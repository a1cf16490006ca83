import { expect, test } from 'vitest';
import { flattenJsonTree } from './flatten.ts';
import {
  chooseRowsToMeasure,
  estimateRowLayout,
  foldRowMeasurement,
  type RowMeasurement,
  startingRowHeights,
} from './rowHeights.ts';

const line = { widthPx: 400, lineUnits: 24, advancePx: 7 };
const measured = (heights: Record<string, number>, more: Partial<RowMeasurement> = {}): RowMeasurement => ({
  devicePixelRatio: 1,
  layoutUnits: new Map(Object.entries(heights)),
  isStaged: false,
  line: null,
  ...more,
});
const ready = foldRowMeasurement(startingRowHeights(1), measured({ '0': 24 }, { line }));

test('a measurement without news keeps the same heights, and a staged one adds its rows’ heights', () => {
  expect(foldRowMeasurement(ready, measured({ '0': 24, '0.1': 24 }))).toBe(ready);
  const staged = foldRowMeasurement(ready, measured({ '0.1': 24 }, { isStaged: true }));
  expect(staged.measuredUnits.get('0.1')).toBe(24);
  expect(staged.generation).toBe(ready.generation);
});

test.each([
  ['another screen', measured({}, { devicePixelRatio: 2 }), 48, 144],
  ['another height of the root', measured({ '0': 30 }), 30, 72],
  ['a narrower window', measured({}, { line: { ...line, widthPx: 300 } }), 24, 72],
])('%s makes all heights provisional', (_, measurement, estimateUnits, tallUnits) => {
  const known = foldRowMeasurement(ready, measured({ '0.1': 72 }));
  const next = foldRowMeasurement(known, measurement);
  expect(next).toMatchObject({ estimateUnits, generation: known.generation + 1 });
  expect(next.measuredUnits.has('0.1')).toBe(false);
  expect(next.provisionalUnits.get('0.1')).toBe(tallUnits);
  expect(foldRowMeasurement(next, measured({ '0.1': estimateUnits })).measuredUnits.get('0.1')).toBe(
    estimateUnits,
  );
});

test('only the root row is measured first, then each row that may need more than one line', () => {
  const nothing: ReadonlyMap<string, never> = new Map<string, never>();
  const rows = flattenJsonTree([1, 'é', 'long'], { expanded: nothing, childLimits: nothing }, 9);
  const texts = ['[ 3 ]', '0: 1', '1: "é"', 'x'.repeat(60)];
  const pendingOf = (heights: typeof ready) => estimateRowLayout(rows, texts, heights).pendingIndexes;
  expect(pendingOf(startingRowHeights(1))).toEqual([]);
  expect(pendingOf(foldRowMeasurement(startingRowHeights(1), measured({}, { line })))).toEqual([0]);
  expect(pendingOf(ready)).toEqual([2, 3]);
});

test('rows are measured from the view outwards while the budget lasts', () => {
  const candidates = [3, 8, 12, 22, 40];
  const range = { start: 10, end: 20 };
  const choose = (heavy: number, extend = true) =>
    chooseRowsToMeasure(
      candidates,
      Array.from({ length: 50 }, (_, index) => 'x'.repeat(index === heavy ? 30_000 : 1)),
      range,
      extend,
    );
  expect(choose(-1, false)).toEqual([12]);
  expect([8, 22, 3, 40].map((heavy) => choose(heavy))).toEqual([
    [8, 12],
    [8, 12, 22],
    [3, 8, 12, 22],
    [3, 8, 12, 22, 40],
  ]);
});
