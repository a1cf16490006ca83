import { type RefObject, useLayoutEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { clamp } from '../../../foundation/clamp.ts';
import { ROW_PX, type SheetLayout } from './layout.ts';

/** The window's edges move in steps of `ROW_STEP` rows, and stay at least `SPARE_PX` out of sight. */
const ROW_STEP = 12;
const SPARE_PX = 300;

export interface SheetWindow {
  firstRow: number;
  lastRow: number;
  firstColumn: number;
  lastColumn: number;
}

function windowOf(grid: HTMLElement, rowCount: number, layout: SheetLayout): SheetWindow {
  const { columnCount, columnStartsPx } = layout;
  const rowAt = (px: number) => px / ROW_PX / ROW_STEP;
  const first = (Math.floor(rowAt(grid.scrollTop)) - 1) * ROW_STEP;
  const last = (Math.ceil(rowAt(grid.scrollTop + grid.clientHeight)) + 1) * ROW_STEP;
  const startPx = Math.abs(grid.scrollLeft) - SPARE_PX;
  const endPx = Math.abs(grid.scrollLeft) + grid.clientWidth + SPARE_PX;
  const firstColumn = columnStartsPx.findLastIndex((start) => start <= startPx);
  const lastColumn = columnStartsPx.findIndex((start) => start >= endPx);
  return {
    firstRow: clamp(first, 0, rowCount),
    lastRow: clamp(last, 0, rowCount),
    firstColumn: Math.max(0, firstColumn),
    lastColumn: lastColumn === -1 ? columnCount : lastColumn,
  };
}

/** The rows and columns to draw. */
export function useSheetWindow(
  gridRef: RefObject<HTMLElement | null>,
  rowCount: number,
  layout: SheetLayout,
): SheetWindow {
  const [shown, setShown] = useState<SheetWindow>({
    firstRow: 0,
    lastRow: Math.min(rowCount, 4 * ROW_STEP),
    firstColumn: 0,
    lastColumn: Math.min(layout.columnCount, 20),
  });
  useLayoutEffect(() => {
    const grid = gridRef.current;
    if (!grid) return undefined;
    const measure = () =>
      setShown((before) => {
        const next = windowOf(grid, rowCount, layout);
        const isSame = (Object.keys(next) as (keyof SheetWindow)[]).every((key) => next[key] === before[key]);
        return isSame ? before : next;
      });
    measure();
    // The cells must be drawn in the same frame that scrolls to them.
    const follow = () => flushSync(measure);
    grid.addEventListener('scroll', follow, { passive: true });
    const sizes = new ResizeObserver(measure);
    sizes.observe(grid);
    return () => {
      grid.removeEventListener('scroll', follow);
      sizes.disconnect();
    };
  }, [gridRef, rowCount, layout]);
  // The sheet may have got shorter or narrower since.
  return {
    ...shown,
    lastRow: Math.min(shown.lastRow, rowCount),
    lastColumn: Math.min(shown.lastColumn, layout.columnCount),
  };
}
