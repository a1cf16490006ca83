import { expect, test } from 'vitest';
import { digitAt, planRoll, stripCells } from './digitRoll.ts';
import { numberFlowSymbols } from './symbols.ts';

const keysOf = (value: number, locale = 'en') =>
  numberFlowSymbols(
    new Intl.NumberFormat(locale, { style: 'currency', currency: 'USD' }).formatToParts(value),
  ).map(({ key }) => key);

test('digits keep their keys while the number grows', () => {
  const [before, after] = [keysOf(999.5), keysOf(1000)];
  expect(after.filter((key) => !before.includes(key))).toEqual(['int:3', 'group:0']);
  expect(keysOf(12, 'ar-EG')).toContain('int:0:٢');
});

const rolls: [from: number, to: number, trend: number, passed: number[], max?: number][] = [
  [7, 2, 1, [8, 9, 0, 1, 2]],
  [7, 2, -1, [6, 5, 4, 3, 2]],
  [2, 7, -1, [1, 0, 9, 8, 7]],
  // Starts in the middle of a roll that has reached its second cycle.
  [17, 2, 1, [8, 9, 0, 1, 2]],
  [4, 1, 1, [5, 0, 1], 5],
];

test.each(rolls)(
  'a digit rolling from %i to %i with trend %i passes %j',
  (from, to, trend, passed, max = 9) => {
    const roll = planRoll({ from, to, max, trend });
    const step = trend < 0 ? -1 : 1;
    const cells = Array.from(
      { length: Math.abs(roll.to - roll.from) },
      (_, index) => roll.from + step * (index + 1),
    );
    expect(cells.map((cell) => digitAt(cell, max))).toEqual(passed);
    expect(cells.every((cell) => cell >= 0 && cell < stripCells(max))).toBe(true);
    expect(digitAt(roll.from, max)).toBe(digitAt(from, max));
  },
);
