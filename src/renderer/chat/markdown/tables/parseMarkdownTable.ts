import { isBlankLine } from '../syntax/linePatterns.ts';
import {
  analyseColumn,
  headerContentOf,
  isSummaryRow,
  summaryContentOf,
  toneOf,
  valueContentOf,
} from './cellRules.ts';
import { columnMeasuresOf } from './columnMeasures.ts';
import { type TableSizing, tableColumnSizing } from './columnSizing.ts';
import type { LayoutCell, TableLayout } from './tableLayout.ts';
import { footnoteOf, splitCells } from './tableRows.ts';

export interface ParsedTable {
  /** The table's lines, without the footnote. */
  table: string;
  footnote: string | null;
  layout: TableLayout;
  sizing: TableSizing;
}

/** Reads the text of a table segment. */
export function parseMarkdownTable(text: string, mayGrow = false): ParsedTable {
  const allLines = text.split(/\r\n?|\n/);
  const separator = allLines.findIndex(isBlankLine);
  const lines = separator === -1 ? allLines : allLines.slice(0, separator);
  const lineAfter = separator === -1 ? '' : (allLines[separator + 1] ?? '');
  const footnote = footnoteOf(lineAfter) ?? (lineAfter.trim() || null);

  const [header = [], delimiters = [], ...writtenRows] = lines.map(splitCells);
  const rows = writtenRows.map((cells) => header.map((_, column) => cells[column] ?? ''));
  // The last row may be half written, and must not make the columns jump.
  const wholeRows = mayGrow && footnote === null ? rows.slice(0, -1) : rows;
  const columns = header.map((_, column) => analyseColumn(wholeRows.map((row) => row[column] ?? '')));
  const summaryStart = summaryStartOf(wholeRows) ?? rows.length;
  const hasRowHeaders = header[0] === '' && header.some(Boolean);
  const hasRules = delimiters.every((cell) => /^:-+:$/.test(cell));

  const columnFacts = (column: number) => ({
    hasLeadingRule: hasRules && column > 0,
    isNumeric: columns[column]?.kind === 'numeric',
  });
  const headerCell = (cell: string, column: number): LayoutCell => ({
    element: 'columnHeader',
    weight: 'semibold',
    ...columnFacts(column),
    tone: 'default',
    content: headerContentOf(cell),
  });
  const bodyCell = (cell: string, column: number, isSummary: boolean): LayoutCell => {
    const isRowHeader = hasRowHeaders && column === 0;
    const isSummaryLabel = isSummary && column === 0;
    return {
      element: isRowHeader ? 'rowHeader' : 'data',
      weight: isRowHeader && !isSummary ? 'semibold' : 'regular',
      ...columnFacts(column),
      tone: toneOf(cell, isSummaryLabel),
      content: isSummaryLabel
        ? summaryContentOf(cell)
        : valueContentOf(cell, columns[column] ?? { kind: 'text' }),
    };
  };

  const layout = [
    header.map(headerCell),
    ...rows.map((row, index) => row.map((cell, column) => bodyCell(cell, column, index >= summaryStart))),
  ];
  const sizing = tableColumnSizing(columnMeasuresOf(layout.slice(0, wholeRows.length + 1)));
  return { table: lines.join('\n'), footnote, layout, sizing };
}

/** Summary rows end a table that has other rows before them. */
function summaryStartOf(rows: readonly (readonly string[])[]): number | null {
  const start = rows.findLastIndex((row) => !isSummaryRow(row)) + 1;
  return start > 0 && start < rows.length ? start : null;
}
