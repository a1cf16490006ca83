import { sumOf } from '../../../../foundation/sumOf.ts';
import { proseMeasures } from '../../markdown/proseMeasures.ts';
import { COLUMN_PITCH_PX, createColumnStepping, FULL_COLUMNS, stepColumns } from './columns.ts';

/** Flat lists, row after row: a table is measured without an object for each cell. */
export interface TableAccumulator {
  cellColumns: number[];
  cellLongestWordColumns: number[];
  /** For each row, the count of cells up to its end. */
  rowEnds: number[];
  rowsWithCodeSpan: boolean[];
}

const { tableCellInlinePaddingPx, tableCellBlockPaddingPx, tableLinePx, rulePx } = proseMeasures;
const TABLE_WIDTH_PX = FULL_COLUMNS * COLUMN_PITCH_PX;
/** A code span's padding makes its line taller. */
const CODE_SPAN_EXTRA_PX = 2;

export const createTableAccumulator = (): TableAccumulator => ({
  cellColumns: [],
  cellLongestWordColumns: [],
  rowEnds: [],
  rowsWithCodeSpan: [],
});

export function measureTableLine(table: TableAccumulator, written: string): void {
  const line = written.replace(/^[ \t]*\|?/, '');
  // Known ahead, so that a line of unclosed links isn't searched to its end for each of them.
  const lastParenthesis = line.lastIndexOf(')');
  const stepping = createColumnStepping();
  let [cell, pendingSpaces, word, longestWord] = [0, 0, 0, 0];
  let hasCodeSpan = false;

  const add = (columns: number) => {
    if (columns === 0) return;
    cell += pendingSpaces + columns;
    word += columns;
    longestWord = Math.max(longestWord, word);
    pendingSpaces = 0;
  };
  const closeCell = () => {
    table.cellColumns.push(cell);
    table.cellLongestWordColumns.push(longestWord);
    cell = pendingSpaces = word = longestWord = 0;
  };

  for (let index = 0; index < line.length; index++) {
    const character = line[index];
    if (character === '|') closeCell();
    else if (character === ' ' || character === '\t' || character === '\r') {
      if (cell > 0) pendingSpaces++;
      word = 0;
    } else if (character === '`') hasCodeSpan = true;
    else if (character === '\\' && index + 1 < line.length) {
      add(1);
      index++;
    } else if (character === ']' && line[index + 1] === '(' && lastParenthesis >= index + 2) {
      add(1);
      index = line.indexOf(')', index + 2);
    } else if (character !== '*') {
      index += stepColumns(line, index, stepping) - 1;
      add(stepping.stepColumns);
    }
  }
  if (cell > 0) closeCell();
  table.rowEnds.push(table.cellColumns.length);
  table.rowsWithCodeSpan.push(hasCodeSpan);
}

function widestOfEachColumn(cells: readonly number[], rowEnds: readonly number[]): number[] {
  const widths: number[] = [];
  rowEnds.forEach((end, row) => {
    for (let cell = rowEnds[row - 1] ?? 0, column = 0; cell < end; cell++, column++)
      widths[column] = Math.max(
        widths[column] ?? 0,
        cells[cell]! * COLUMN_PITCH_PX + tableCellInlinePaddingPx,
      );
  });
  return widths;
}

/** In px. Null when the table fits without wrapping. */
export function tableColumnWidths(table: TableAccumulator): number[] | null {
  const natural = widestOfEachColumn(table.cellColumns, table.rowEnds);
  if (sumOf(natural) <= TABLE_WIDTH_PX) return null;
  const least = widestOfEachColumn(table.cellLongestWordColumns, table.rowEnds);
  if (sumOf(least) >= TABLE_WIDTH_PX) return least;
  const fraction = (TABLE_WIDTH_PX - sumOf(least)) / (sumOf(natural) - sumOf(least));
  return least.map((leastPx, column) => leastPx + fraction * (natural[column]! - leastPx));
}

export function tableHeight(table: TableAccumulator): number {
  const widths = tableColumnWidths(table);
  const rowHeights = table.rowEnds.map((end, row) => {
    let lines = 1;
    for (let cell = table.rowEnds[row - 1] ?? 0, column = 0; widths && cell < end; cell++, column++) {
      const textWidthPx = Math.max(COLUMN_PITCH_PX, widths[column]! - tableCellInlinePaddingPx);
      lines = Math.max(lines, Math.ceil((table.cellColumns[cell]! * COLUMN_PITCH_PX) / textWidthPx));
    }
    const extraPx = table.rowsWithCodeSpan[row] ? CODE_SPAN_EXTRA_PX : 0;
    return lines * tableLinePx + extraPx + tableCellBlockPaddingPx + rulePx;
  });
  return sumOf(rowHeights);
}
