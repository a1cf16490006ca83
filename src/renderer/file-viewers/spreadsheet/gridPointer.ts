import type { PointerEvent } from 'react';
import { clamp } from '../../../foundation/clamp.ts';
import { createFramePolicy } from '../../../foundation/page/frame.ts';
import type { TurnRun } from '../../../foundation/page/turnRun.ts';
import { isMenuPress } from '../../platform/input/menuPress.ts';
import { type GridCell, type GridSelection, rangeOf } from './gridSelection.ts';

interface Drag {
  anchor: GridCell;
  /** It began on a row's header, and selects whole rows. */
  isRowDrag: boolean;
  pointer: { clientX: number; clientY: number };
  edgeScroll: TurnRun | null;
}

const edgeScrolling = createFramePolicy({ name: 'sheet-edge-scroll' });
/** A drag within this distance of an edge scrolls the sheet, and faster beyond the edge. */
const EDGE_PX = 24;
const FASTEST_PX = 40;

function speedOf(pointer: number, from: number, to: number): number {
  const beyond = pointer < from + EDGE_PX ? pointer - from - EDGE_PX : Math.max(0, pointer - to + EDGE_PX);
  return clamp(beyond / 2, -FASTEST_PX, FASTEST_PX);
}

interface Hit {
  row: number;
  /** Null on a row's header. */
  col: number | null;
}

function cellAt(grid: Element, { clientX, clientY }: Drag['pointer']): Hit | null {
  const element = document.elementFromPoint(clientX, clientY)?.closest('[data-cell]');
  if (!element || !grid.contains(element) || !element.hasAttribute('data-row')) return null;
  const col = element.getAttribute('data-col');
  return { row: Number(element.getAttribute('data-row')), col: col === null ? null : Number(col) };
}

function isWithin(selection: GridSelection, { row, col }: Hit): boolean {
  const { top, bottom, left, right } = rangeOf(selection);
  return row >= top && row <= bottom && (col === null || (col >= left && col <= right));
}

export interface GridPointerOptions {
  columnCount: number;
  selection: GridSelection | null;
  onSelect(selection: GridSelection | null): void;
}

/** Selects cells by the pointer, and scrolls while a drag lies at or beyond an edge. */
export function createGridPointer() {
  let options: GridPointerOptions | null = null;
  let drag: Drag | null = null;

  function endDrag() {
    drag?.edgeScroll?.dispose();
    drag = null;
  }

  function extend(grid: Element, { anchor, isRowDrag, pointer }: Drag) {
    const view = grid.getBoundingClientRect();
    // Beyond the edge, the cell at the edge is meant.
    const hit = cellAt(grid, {
      clientX: clamp(pointer.clientX, view.left + 1, view.left + grid.clientWidth - 2),
      clientY: clamp(pointer.clientY, view.top + 1, view.top + grid.clientHeight - 2),
    });
    if (!hit || !options) return;
    const col = isRowDrag ? options.columnCount - 1 : (hit.col ?? 0);
    options.onSelect({ anchor, focus: { row: hit.row, col } });
  }

  const startEdgeScroll = (grid: Element, current: Drag) =>
    edgeScrolling.arm(() => {
      const { across, along } = speedsOf(grid, current.pointer);
      if (drag !== current || !grid.isConnected || (across === 0 && along === 0)) {
        current.edgeScroll = null;
        return 'done';
      }
      // Right to left, scroll positions are negative, and so is the pointer's distance.
      grid.scrollBy({ left: across, top: along, behavior: 'instant' });
      extend(grid, current);
      return undefined;
    });

  return {
    /** To be called with each render. */
    follow: (next: GridPointerOptions) => void (options = next),
    endDrag,
    handlers: {
      onPointerDown(event: PointerEvent<HTMLElement>) {
        const asksForMenu = isMenuPress(event);
        if ((event.button !== 0 && !asksForMenu) || !options) return;
        const { columnCount, selection, onSelect } = options;
        const grid = event.currentTarget;
        const hit = cellAt(grid, event);
        // The menu is for the cell below the pointer, or for all that are selected with it.
        if (asksForMenu && (!hit || (selection && isWithin(selection, hit)))) return;
        if (!hit) {
          if (!isOnScrollBar(grid, event)) onSelect(null);
          return;
        }
        const { row, col } = hit;
        const isRowDrag = col === null;
        const kept = event.shiftKey ? selection?.anchor : undefined;
        const anchor = isRowDrag ? { row: kept?.row ?? row, col: 0 } : (kept ?? { row, col });
        endDrag();
        if (!asksForMenu) {
          grid.setPointerCapture(event.pointerId);
          const { clientX, clientY } = event;
          drag = { anchor, isRowDrag, pointer: { clientX, clientY }, edgeScroll: null };
        }
        onSelect({ anchor, focus: { row, col: isRowDrag ? columnCount - 1 : col } });
      },
      onPointerMove(event: PointerEvent<HTMLElement>) {
        if (!drag) return;
        if ((event.buttons & 1) === 0) return endDrag();
        const grid = event.currentTarget;
        const { clientX, clientY } = event;
        drag.pointer = { clientX, clientY };
        extend(grid, drag);
        const { across, along } = speedsOf(grid, drag.pointer);
        if (across !== 0 || along !== 0) drag.edgeScroll ??= startEdgeScroll(grid, drag);
        else {
          drag.edgeScroll?.dispose();
          drag.edgeScroll = null;
        }
      },
      onPointerUp: endDrag,
      onPointerCancel: endDrag,
    },
  };
}

function isOnScrollBar(grid: Element, { clientX, clientY }: Drag['pointer']): boolean {
  const { left, top } = grid.getBoundingClientRect();
  const x = clientX - left - grid.clientLeft;
  const y = clientY - top - grid.clientTop;
  return x < 0 || x >= grid.clientWidth || y < 0 || y >= grid.clientHeight;
}

function speedsOf(grid: Element, { clientX, clientY }: Drag['pointer']) {
  const { left, top } = grid.getBoundingClientRect();
  return {
    across: speedOf(clientX, left, left + grid.clientWidth),
    along: speedOf(clientY, top, top + grid.clientHeight),
  };
}
