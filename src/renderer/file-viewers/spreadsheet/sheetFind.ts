import { clamp } from '../../../foundation/clamp.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { lowerForFind } from '../../chat/find/rowText.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { closedFind, type FileSearch, findControls } from '../find/fileSearch.ts';
import type { GridCell } from './gridSelection.ts';
import { COLUMN_LIMIT, type Sheet } from './readSheets.ts';

export interface SheetFind extends FileSearch {
  /** Searches this sheet until the returned function is called. */
  attach(rows: Sheet['rows'], show: (cell: GridCell) => void): () => void;
}

/** No cell contains this character, so no match can begin in one cell and end in the next. */
const BETWEEN_CELLS = '\u001F';

/** Searches the cells of a sheet themselves, since only those near the view are drawn. */
export function createSheetFind(): SheetFind {
  const state = createCell(closedFind, { name: 'sheet-find' });
  const isReady = createCell(false);
  let sheet: { rows: Sheet['rows']; show(cell: GridCell): void } | null = null;
  /** Each row's cells joined into one text. Filled by the first search. */
  let lowered: string[] = [];
  let shown = '';
  /** Tells another sheet from the same one with more rows. */
  let firstRow: Sheet['rows'][number] | undefined;

  function matchesOf(query: string): GridCell[] {
    if (!sheet || query.trim() === '') return [];
    const { locale } = texts.get();
    const wanted = lowerForFind(query, locale);
    // More rows may have been read since.
    for (const row of sheet.rows.slice(lowered.length))
      lowered.push(lowerForFind(row.join(BETWEEN_CELLS), locale));
    return lowered.flatMap((row, index) => {
      if (!row.includes(wanted)) return [];
      const cells = row.split(BETWEEN_CELLS).slice(0, COLUMN_LIMIT);
      return cells.flatMap((cell, col) => (cell.includes(wanted) ? [{ row: index - 1, col }] : []));
    });
  }

  function search() {
    const before = state.get();
    const matches = before.isOpen ? matchesOf(before.query) : [];
    const total = matches.length;
    const current = clamp(before.current, 0, Math.max(0, total - 1));
    if (total !== before.total || current !== before.current) state.set({ ...before, total, current });
    const match = matches[current];
    const next = match ? JSON.stringify([before.query, match]) : '';
    if (match && next !== shown) sheet?.show(match);
    shown = next;
  }

  return {
    state,
    isReady,
    attach(rows, show) {
      const own = { rows, show };
      sheet = own;
      lowered = [];
      if (rows[0] !== firstRow) shown = '';
      firstRow = rows[0];
      isReady.set(true);
      search();
      return () => {
        if (sheet !== own) return;
        sheet = null;
        lowered = [];
        isReady.set(false);
      };
    },
    ...findControls(state, search),
  };
}
