import { clamp } from '../../../foundation/clamp.ts';

/** Row -1 is the sheet's first row, which heads the columns. */
export interface GridCell {
  row: number;
  col: number;
}

export interface GridSelection {
  anchor: GridCell;
  focus: GridCell;
}

export interface GridRange {
  top: number;
  bottom: number;
  left: number;
  right: number;
}

export const HEADER_ROW = -1;

export const rangeOf = ({ anchor, focus }: GridSelection): GridRange => ({
  top: Math.min(anchor.row, focus.row),
  bottom: Math.max(anchor.row, focus.row),
  left: Math.min(anchor.col, focus.col),
  right: Math.max(anchor.col, focus.col),
});

export interface GridSize {
  rowCount: number;
  columnCount: number;
}

export interface GridKeyOptions {
  size: GridSize;
  isRightToLeft: boolean;
  pageRows: number;
}

/** Null for a key that isn't the grid's. */
export function nextGridCell(
  { key, ctrlKey, metaKey }: Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey'>,
  { row, col }: GridCell,
  { size, isRightToLeft, pageRows }: GridKeyOptions,
): GridCell | null {
  const isFar = ctrlKey || metaKey;
  const last = { row: size.rowCount - 1, col: size.columnCount - 1 };
  const along = (step: 1 | -1) => ({ row, col: isFar ? (step > 0 ? last.col : 0) : col + step });
  const target = (() => {
    switch (key) {
      case 'ArrowLeft':
        return along(isRightToLeft ? 1 : -1);
      case 'ArrowRight':
        return along(isRightToLeft ? -1 : 1);
      case 'ArrowUp':
        return { row: isFar ? HEADER_ROW : row - 1, col };
      case 'ArrowDown':
        return { row: isFar ? last.row : row + 1, col };
      case 'PageUp':
        return { row: row - pageRows, col };
      case 'PageDown':
        return { row: row + pageRows, col };
      case 'Home':
        return { row: isFar ? HEADER_ROW : row, col: 0 };
      case 'End':
        return { row: isFar ? last.row : row, col: last.col };
      default:
        return null;
    }
  })();
  return (
    target && {
      row: clamp(target.row, HEADER_ROW, Math.max(HEADER_ROW, last.row)),
      col: clamp(target.col, 0, Math.max(0, last.col)),
    }
  );
}

/** In the form that other programs take from the clipboard. */
export function textOfRange(range: GridRange, rowAt: (row: number) => readonly string[]): string {
  const quoted = (cell: string) => (/[\t\n\r"]/.test(cell) ? `"${cell.replaceAll('"', '""')}"` : cell);
  const lines: string[] = [];
  for (let row = range.top; row <= range.bottom; row++) {
    const cells = rowAt(row);
    const within = Array.from(
      { length: range.right - range.left + 1 },
      (_, at) => cells[range.left + at] ?? '',
    );
    lines.push(within.map(quoted).join('\t'));
  }
  return lines.join('\n');
}
