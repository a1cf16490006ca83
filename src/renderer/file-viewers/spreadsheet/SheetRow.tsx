import { memo } from 'react';
import { type GridRange, HEADER_ROW } from './gridSelection.ts';
import { ROW_PX, type SheetLayout } from './layout.ts';

export interface SheetRowProps {
  row: number;
  /** The row's number in the file. */
  number: number;
  cells: readonly string[];
  layout: SheetLayout;
  /** The columns that are drawn, up to `lastColumn`. */
  firstColumn: number;
  lastColumn: number;
  /** The selected columns; -1 for none. */
  left: number;
  right: number;
  /** The column of the selection's focus; -1 in other rows. */
  focusColumn: number;
  /** Whether the row itself lies within the selection. */
  isActive: boolean;
  topPx: number;
}

export const rowNumberOf = (row: number, rowNumbers: readonly number[] | undefined): number =>
  rowNumbers?.[row + 1] ?? row + 2;

export const cellId = (gridId: string, row: number, col: number) => `${gridId}-${row}-${col}`;

export const SheetRow = memo(function SheetRow({ gridId, ...props }: SheetRowProps & { gridId: string }) {
  const { row, number, cells, layout, firstColumn, lastColumn, left, right, focusColumn, isActive, topPx } =
    props;
  const isHeader = row === HEADER_ROW;
  const drawn = [];
  for (let col = firstColumn; col < lastColumn; col++) {
    const cell = cells[col] ?? '';
    const isWithin = col >= left && col <= right;
    drawn.push(
      <span
        key={col}
        id={cellId(gridId, row, col)}
        role={isHeader ? 'columnheader' : 'gridcell'}
        aria-colindex={col + 2}
        aria-selected={(isWithin && isActive) || undefined}
        data-cell=""
        data-row={row}
        data-col={col}
        data-numeric={(!isHeader && layout.columns[col]?.isNumeric) || undefined}
        data-active={(isHeader && isWithin) || undefined}
        data-focus={col === focusColumn || undefined}
        title={cell || undefined}
        dir="auto"
        style={{ gridColumnStart: col + 2 }}
      >
        {cell}
      </span>,
    );
  }
  return (
    <div
      role="row"
      aria-rowindex={row + 2}
      className="tamb-sheet__row"
      data-header={isHeader || undefined}
      style={{ gridTemplateColumns: layout.template, top: isHeader ? undefined : topPx }}
    >
      {isHeader ? (
        <span role="columnheader" aria-colindex={1} data-cell="" data-corner="" />
      ) : (
        <span role="rowheader" aria-colindex={1} className="tamb-kit-visually-hidden">
          {number}
        </span>
      )}
      {drawn}
    </div>
  );
});

interface RowHeadersProps {
  widthPx: number;
  firstRow: number;
  lastRow: number;
  rowNumbers: readonly number[] | undefined;
  /** The selected rows. */
  range: GridRange | null;
}

/**
 * The row headers share one column. If each had to stay in view by itself, scrolling would cost several times as much.
 * Screen readers get the numbers from the rows.
 */
export const RowHeaders = memo(function RowHeaders(props: RowHeadersProps) {
  const { widthPx, firstRow, lastRow, rowNumbers, range } = props;
  return (
    <div className="tamb-sheet__row-headers" aria-hidden style={{ width: widthPx }}>
      {Array.from({ length: Math.max(0, lastRow - firstRow) }, (_, at) => {
        const row = firstRow + at;
        return (
          <span
            key={row}
            data-cell=""
            data-row={row}
            data-active={(range !== null && row >= range.top && row <= range.bottom) || undefined}
            style={{ top: row * ROW_PX, width: widthPx }}
          >
            {rowNumberOf(row, rowNumbers)}
          </span>
        );
      })}
    </div>
  );
});
