import {
  type ClipboardEvent,
  type KeyboardEvent,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { useReadingFocus } from '../../platform/behaviours/useReadingFocus.ts';
import { createGridPointer } from './gridPointer.ts';
import {
  type GridCell,
  type GridSelection,
  HEADER_ROW,
  nextGridCell,
  rangeOf,
  textOfRange,
} from './gridSelection.ts';
import { layoutSheetGrid, ROW_PX, type SheetLayout } from './layout.ts';
import { COLUMN_LIMIT, ROW_LIMIT, type Sheet } from './readSheets.ts';
import type { SheetFind } from './sheetFind.ts';
import { cellId, RowHeaders, rowNumberOf, SheetRow } from './SheetRow.tsx';
import './sheet.css';
import { useSheetWindow } from './useSheetWindow.ts';
import { isComposingKey } from '../../platform/input/composingKey.ts';

interface SpreadsheetGridProps {
  sheet: Sheet;
  isWhole: boolean;
  find: SheetFind;
}

const NO_ROW: readonly string[] = [];

/** One sheet, to read and to copy from. */
export function SpreadsheetGrid({ sheet, isWhole, find }: SpreadsheetGridProps) {
  const { rows, rowNumbers, name } = sheet;
  const header = rows[0] ?? NO_ROW;
  // Rows that are still to come have their room already.
  const rowCount = Math.max(0, (isWhole ? rows.length : Math.min(sheet.totalRows, ROW_LIMIT)) - 1);
  // Measured for the first rows, and again for all: columns that keep changing their widths can't be read.
  const layout = useMemo(
    () =>
      layoutSheetGrid(header, rows.slice(1), COLUMN_LIMIT, Math.max(rowCount + 1, rowNumbers?.at(-1) ?? 0)),
    [header, rows, rowNumbers, rowCount],
  );
  const { columnCount } = layout;

  const grid = useRef<HTMLDivElement>(null);
  useReadingFocus(grid);
  const gridId = useId();
  const shown = useSheetWindow(grid, rowCount, layout);
  const [selection, setSelection] = useState<GridSelection | null>(null);
  const lastFocused = useRef<GridCell | null>(null);
  const select = (next: GridSelection | null) => {
    if (next) {
      lastFocused.current = next.focus;
      // Text that is still selected would be copied instead of the cells, and may keep the focus from them.
      getSelection()?.removeAllRanges();
    }
    setSelection(next);
  };
  const [pointer] = useState(createGridPointer);
  useLayoutEffect(() => pointer.follow({ columnCount, selection, onSelect: select }));
  useEffect(() => pointer.endDrag, [pointer]);
  // The search field keeps the focus, and its own selection.
  const showFound = useEffectEvent((cell: GridCell) => {
    lastFocused.current = cell;
    setSelection({ anchor: cell, focus: cell });
    // The search bar covers half of the row below the header.
    if (grid.current) scrollToCell(grid.current, cell, { layout, leadsUp: true, coveredRows: 2 });
  });
  useEffect(() => find.attach(rows, (cell) => showFound(cell)), [find, rows]);
  const range = selection && rangeOf(selection);
  const rowAt = (row: number) => rows[row + 1] ?? NO_ROW;

  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    if (event.defaultPrevented || isComposingKey(event.nativeEvent) || columnCount === 0) return;
    const element = event.currentTarget;
    const last = { row: rowCount - 1, col: columnCount - 1 };
    if ((event.ctrlKey || event.metaKey) && event.key.toLowerCase() === 'a') {
      if (event.altKey) return;
      event.preventDefault();
      select({ anchor: last, focus: { row: HEADER_ROW, col: 0 } });
      return;
    }
    const current = selection?.focus ?? lastFocused.current;
    // By default the first cell in view, which may be far down in a sheet that opens where it was left.
    const start = current ?? { row: Math.min(Math.ceil(element.scrollTop / ROW_PX), last.row), col: 0 };
    const next = nextGridCell(event, start, {
      size: { rowCount, columnCount },
      isRightToLeft: isRightToLeft(element),
      pageRows: Math.max(1, Math.floor((element.clientHeight - ROW_PX) / ROW_PX) - 1),
    });
    if (!next) return;
    event.preventDefault();
    const target = current ? next : start;
    const anchor = event.shiftKey && selection ? selection.anchor : target;
    select({ anchor, focus: target });
    const leadsUp =
      target.row !== start.row ||
      event.key === 'ArrowUp' ||
      (event.key === 'Home' && (event.ctrlKey || event.metaKey));
    scrollToCell(element, target, { layout, leadsUp });
  };
  const onCopy = (event: ClipboardEvent) => {
    if (!range) return;
    event.preventDefault();
    event.clipboardData.setData('text/plain', textOfRange(range, rowAt));
  };

  const rowView = (row: number) => {
    const isActive = range !== null && row >= range.top && row <= range.bottom;
    const marksColumns = range !== null && (isActive || row === HEADER_ROW);
    return (
      <SheetRow
        key={row}
        gridId={gridId}
        row={row}
        number={rowNumberOf(row, rowNumbers)}
        cells={rowAt(row)}
        layout={layout}
        firstColumn={shown.firstColumn}
        lastColumn={shown.lastColumn}
        left={marksColumns ? range.left : -1}
        right={marksColumns ? range.right : -1}
        focusColumn={selection?.focus.row === row ? selection.focus.col : -1}
        isActive={isActive}
        topPx={row * ROW_PX}
      />
    );
  };
  const drawnRows = Array.from({ length: Math.max(0, shown.lastRow - shown.firstRow) }, (_, at) =>
    rowView(shown.firstRow + at),
  );
  return (
    <div
      ref={grid}
      className="tamb-sheet"
      role="grid"
      tabIndex={0}
      aria-label={name}
      aria-readonly
      aria-multiselectable
      aria-rowcount={rowCount + 1}
      aria-colcount={columnCount + 1}
      aria-activedescendant={selection ? cellId(gridId, selection.focus.row, selection.focus.col) : undefined}
      onKeyDown={onKeyDown}
      onCopy={onCopy}
      {...pointer.handlers}
    >
      {rowView(HEADER_ROW)}
      <div
        className="tamb-sheet__rows"
        role="rowgroup"
        style={{ height: rowCount * ROW_PX, width: widthOf(layout) }}
      >
        <RowHeaders
          widthPx={layout.indexWidthPx}
          firstRow={shown.firstRow}
          lastRow={shown.lastRow}
          rowNumbers={rowNumbers}
          range={range}
        />
        {drawnRows}
      </div>
    </div>
  );
}

const isRightToLeft = (element: Element) => getComputedStyle(element).direction === 'rtl';

const widthOf = ({ columns, indexWidthPx }: SheetLayout) =>
  columns.reduce((sum, { widthPx }) => sum + widthPx, indexWidthPx);

/** How far to scroll so that a span lies between the covered start of the view and its end. */
function stepTo(
  start: number,
  size: number,
  view: { from: number; length: number; covered: number },
): number {
  if (start < view.from + view.covered) return start - view.from - view.covered;
  return Math.max(0, Math.min(start + size - view.from - view.length, start - view.from - view.covered));
}

/** The header is always in view, so moving to it scrolls to the top only with `leadsUp`. */
function scrollToCell(
  grid: Element,
  { row, col }: GridCell,
  { layout, leadsUp, coveredRows = 1 }: { layout: SheetLayout; leadsUp: boolean; coveredRows?: number },
): void {
  const { indexWidthPx, columnStartsPx, columns } = layout;
  const top =
    row === HEADER_ROW
      ? leadsUp
        ? -grid.scrollTop
        : 0
      : stepTo(ROW_PX * (row + 1), ROW_PX, {
          from: grid.scrollTop,
          length: grid.clientHeight,
          covered: ROW_PX * coveredRows,
        });
  const across = stepTo(indexWidthPx + (columnStartsPx[col] ?? 0), columns[col]?.widthPx ?? 0, {
    from: Math.abs(grid.scrollLeft),
    length: grid.clientWidth,
    covered: indexWidthPx,
  });
  if (top === 0 && across === 0) return;
  grid.scrollBy({ top, left: isRightToLeft(grid) ? -across : across, behavior: 'instant' });
}
