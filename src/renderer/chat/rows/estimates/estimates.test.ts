import { expect, test } from 'vitest';
import { parseMarkdownTable } from '../../markdown/tables/parseMarkdownTable.ts';
import { question } from '../testing/sampleEntries.ts';
import { columnsOf } from './columns.ts';
import { estimateMarkdownHeight } from './markdown.ts';
import { tableCardHeight } from './tableCard.ts';
import { createTableAccumulator, measureTableLine, tableColumnWidths } from './tables.ts';
import { widgetCardHeight } from './widget.ts';

test.each([
  ['👨‍👩‍👧', 3],
  ['👍🏽', 3],
  ['🇫🇷', 3],
  ['🇫🇷🇫', 6],
  ['1\uFE0F\u20E3', 3],
  ['a語', 3],
])('%s takes %i columns', (text, columns) => {
  expect(columnsOf(text)).toBe(columns);
});

test.each([
  ['', 22],
  ['one\n\ntwo', 22 + 12 + 22],
  ['x'.repeat(81), 44],
  ['```\n| a\nb', 54 + 2 * 21],
  ['a\n$$\nb\n- c\n$$', 22 + 12 + 44],
  [`# ${'x'.repeat(81)}\none`, 2 * 26 + 12 + 22],
  ['text\n---', 44],
  ['text\n\n---', 22 + 12 + 1],
  ['- a\n  - b\n\n- c', 3 * 22 + 2 * 4],
  ['- a\n\n1. b', 22 + 12 + 22],
  ['| a |\n|---|\n| b |\nafter', 2 * 39 + 12 + 22],
])('%j is %i px high', (markdown, px) => expect(estimateMarkdownHeight(markdown)).toBe(px));

test('columns share the width by what they need beyond their longest word', () => {
  const widthsOf = (line: string) => {
    const table = createTableAccumulator();
    measureTableLine(table, line);
    return tableColumnWidths(table);
  };
  expect(widthsOf(`| **a** | [b](${'c'.repeat(200)}) |`)).toBeNull();
  expect(widthsOf(`| a | ${'b'.repeat(100)} |`)).toEqual([39, 732]);
  expect(widthsOf(`| a | ${'bb '.repeat(100)} |`)?.map(Math.round)).toEqual([39, 521]);
});

test('cards', () => {
  const measuring = { tableRowWidthPx: 900, messageColumnPx: 600, tableRulePx: 1, tableText: () => 0 };
  expect(tableCardHeight(parseMarkdownTable('| a |\n|---|\n| |'), measuring)).toBe(24 + 2 * 38 + 1);
  // Eight columns don't fit, and a scroll bar appears.
  expect(tableCardHeight(parseMarkdownTable(`${'| a '.repeat(8)}|\n${'|---'.repeat(8)}|`), measuring)).toBe(
    24 + 38 + 8,
  );
  expect(widgetCardHeight(question('q', { widgetDismissed: true }), true)).toBeLessThan(
    widgetCardHeight(question('q'), false)!,
  );
  expect(
    widgetCardHeight(question('q', { respondedValue: 'a', respondedValueEchoed: true }), true),
  ).toBeNull();
});
