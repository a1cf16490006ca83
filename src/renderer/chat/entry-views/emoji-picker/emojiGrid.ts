import { clamp } from '../../../../foundation/clamp.ts';
import { type Direction, directionalArrowStep } from '../../../platform/input/readingDirection.ts';
import type { EmojiEntry, EmojiSection } from './emojiCatalog.ts';

export const EMOJI_COLUMNS = 8;

export interface EmojiCellRow {
  kind: 'cells';
  rowIndex: number;
  sectionId: string;
  entries: readonly EmojiEntry[];
  /** Index of its first cell, counted over the whole grid. */
  firstIndex: number;
}

export type EmojiGridRow =
  EmojiCellRow | { kind: 'label'; rowIndex: number; sectionId: string; label: string };

export interface EmojiGrid {
  rows: readonly EmojiGridRow[];
  cellRows: readonly EmojiCellRow[];
  cellCount: number;
}

export function emojiGridRowsOf(sections: readonly EmojiSection[], columns: number): EmojiGrid {
  const rows: EmojiGridRow[] = [];
  let cellCount = 0;
  for (const { id: sectionId, label, emojis } of sections) {
    if (emojis.length > 0) rows.push({ kind: 'label', rowIndex: rows.length, sectionId, label });
    for (let start = 0; start < emojis.length; start += columns) {
      const entries = emojis.slice(start, start + columns);
      rows.push({ kind: 'cells', rowIndex: rows.length, sectionId, entries, firstIndex: cellCount });
      cellCount += entries.length;
    }
  }
  return { rows, cellRows: rows.filter((row) => row.kind === 'cells'), cellCount };
}

export const cellRowAt = ({ cellRows }: EmojiGrid, index: number): EmojiCellRow | undefined =>
  cellRows.findLast(({ firstIndex }) => firstIndex <= index);

/** The cell that a key leads to. Null for a key that isn't the grid's. */
export function emojiGridKeyStep(
  grid: EmojiGrid,
  current: number,
  key: string,
  direction: Direction,
): number | null {
  const last = grid.cellCount - 1;
  const index = clamp(current, 0, Math.max(0, last));
  const row = cellRowAt(grid, index);
  if (!row) return null;
  const step = directionalArrowStep(key, direction);
  if (step !== null) return clamp(index + step, 0, last);
  if (key === 'Home') return 0;
  if (key === 'End') return last;
  if (key !== 'ArrowDown' && key !== 'ArrowUp') return null;
  const target = grid.cellRows[grid.cellRows.indexOf(row) + (key === 'ArrowDown' ? 1 : -1)];
  return target ? target.firstIndex + Math.min(index - row.firstIndex, target.entries.length - 1) : index;
}
