import { expect, test } from 'vitest';
import { guardOrderedListNumbering } from '../syntax/listNumbering.ts';
import { tableColumnSizing } from './columnSizing.ts';
import { parseMarkdownTable } from './parseMarkdownTable.ts';
import { splitProseTables } from './splitProseTables.ts';

const table = '| a | b |\n|---|---|\n| 1 | 2 |';

test.each([
  ['a table between prose', `Hi\n\n${table}\n\nBye`, false, ['Hi', table, 'Bye']],
  ['a table and its footnote', `${table}\n\n*Rounded*\n\nBye`, false, [`${table}\n\n*Rounded*`, 'Bye']],
  ['a table in code', `\`\`\`\n${table}\n\`\`\``, false, null],
  ['a table in a list', `- item\n${table}`, false, null],
  ['a table whose rule lacks a column', '| a | b |\n|---|', false, null],
  ['a header that may become a table', 'Hi\n\n| a | b |\n|--', true, ['Hi']],
  ['nothing but the start of a table', '| a |', true, ['']],
  ['a sentence that has a bar', 'this | that', true, null],
])('lifts tables, or not, from a text with %s', (_, text, mayGrow, texts) => {
  expect(splitProseTables(text, mayGrow)?.map((segment) => segment.text) ?? null).toEqual(texts);
});

test('a half-written last row changes neither kinds nor widths, and rows get the columns of the header', () => {
  const growing = parseMarkdownTable(`${table}\n| some long words that go on and on`, true);
  expect(growing.sizing).toEqual(parseMarkdownTable(table).sizing);
  expect(growing.layout.at(-1)?.map(({ isNumeric }) => isNumeric)).toEqual([true, true]);
  expect(parseMarkdownTable(`${table} 3 |\n\n_Note_`)).toMatchObject({
    footnote: 'Note',
    layout: [{ length: 2 }, { length: 2 }],
  });
});

test.each([
  [['1.234,56 €', '99 €', '12,50 €'], true],
  [['1,234.56', '1.234.567', "1'000"], true],
  [['1.2.3', '10.4.7'], false],
  [['12.05.2026', '1.06.2026'], false],
])('a column of %j is numeric: %s', (cells, isNumeric) => {
  const { layout } = parseMarkdownTable(
    ['| a | b |', '|-|-|', ...cells.map((cell) => `| x | ${cell} |`)].join('\n'),
  );
  expect(layout.at(-1)?.at(-1)?.isNumeric).toBe(isNumeric);
});

test.each([[[90]], [[0, 0, 0]], [[2000, 50]], [[50, 2000, 0]], [[300, 300, 300, 300, 300]]])(
  'columns that need %j share the whole width, and fit at the fit width',
  (needs) => {
    const measures = needs.map((needPx) => ({ needPx, floorPx: Math.min(needPx, 80) }));
    const { shares, minWidthPx, fitWidthPx } = tableColumnSizing(measures);
    expect(shares.reduce((sum, share) => sum + share)).toBeCloseTo(1);
    measures.forEach(({ floorPx, needPx }, column) => {
      expect((shares[column] ?? 0) * minWidthPx + 1e-6).toBeGreaterThan(floorPx);
      expect((shares[column] ?? 0) * fitWidthPx + 1e-6).toBeGreaterThan(needPx);
    });
  },
);

test.each([
  ['a\n2. b', 'a\n\n2. b'],
  ['a\n1. b\n2. c', 'a\n1. b\n2. c'],
  ['```\na\n2. b\n```\n3. c', '```\na\n2. b\n```\n3. c'],
])('guards the numbers in %j', (text, guarded) => expect(guardOrderedListNumbering(text)).toBe(guarded));
