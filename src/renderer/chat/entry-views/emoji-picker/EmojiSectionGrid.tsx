import { type CSSProperties, useLayoutEffect, useState } from 'react';
import { clamp } from '../../../../foundation/clamp.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useListWindow } from '../../../platform/useListWindow.ts';
import type { EmojiEntry } from './emojiCatalog.ts';
import { cellRowAt, EMOJI_COLUMNS, type EmojiGrid } from './emojiGrid.ts';
import { text } from './messages.ts';

/** Labels and cells alike. */
const ROW_PX = 36;

export interface EmojiSelection {
  listId: string;
  index: number;
  /** The pointer is already where its cell is, so only keys scroll. */
  by: 'keys' | 'pointer';
  onHover(index: number): void;
}

export interface EmojiSectionGridProps {
  grid: EmojiGrid;
  markedNatives?: ReadonlySet<string> | undefined;
  onPick(entry: EmojiEntry): void;
  pinning: { toggle(entry: EmojiEntry): void };
  selection: EmojiSelection;
}

export const emojiCellId = (listId: string, index: number) => `${listId}-${index}`;

/** Draws only the rows in view, since there are some thousand emoji. The focus stays in the search field. */
export function EmojiSectionGrid({ grid, markedNatives, onPick, pinning, selection }: EmojiSectionGridProps) {
  const say = useTranslate();
  const [scrollEl, setScrollEl] = useState<HTMLElement | null>(null);
  const rowCount = grid.rows.length;
  const { start, end } = useListWindow({ scrollEl, rowCount, rowPitchPx: ROW_PX, leadingOffsetPx: 0 });
  const keyRow = selection.by === 'keys' ? cellRowAt(grid, selection.index)?.rowIndex : undefined;
  useLayoutEffect(() => {
    if (!scrollEl || keyRow === undefined) return;
    const least = (keyRow + 1) * ROW_PX - scrollEl.clientHeight;
    scrollEl.scrollTo({ top: clamp(scrollEl.scrollTop, least, (keyRow - 1) * ROW_PX) });
  }, [scrollEl, keyRow]);

  const cell = (entry: EmojiEntry, index: number) => (
    <span
      key={index}
      id={emojiCellId(selection.listId, index)}
      className="tamb-emoji-picker__cell"
      role="option"
      aria-label={entry.name}
      aria-selected={index === selection.index}
      aria-posinset={index + 1}
      aria-setsize={grid.cellCount}
      data-marked={markedNatives?.has(entry.native) || undefined}
      onPointerMove={() => selection.onHover(index)}
      onClick={() => onPick(entry)}
      onContextMenu={(event) => {
        event.preventDefault();
        event.stopPropagation();
        pinning.toggle(entry);
      }}
    >
      {entry.native}
    </span>
  );
  return (
    <div
      ref={setScrollEl}
      id={selection.listId}
      className="tamb-emoji-picker__grid"
      style={{ '--columns': EMOJI_COLUMNS } as CSSProperties}
      role="listbox"
      tabIndex={-1}
      aria-label={say(text.choose)}
      onMouseDown={(event) => event.preventDefault()}
    >
      <div role="presentation" style={{ height: rowCount * ROW_PX, paddingTop: start * ROW_PX }}>
        {grid.rows.slice(start, end).map((row) => (
          <div key={row.rowIndex} role="presentation" data-row={row.kind} style={{ height: ROW_PX }}>
            {row.kind === 'label' ? (
              <span aria-hidden>{row.label}</span>
            ) : (
              row.entries.map((entry, column) => cell(entry, row.firstIndex + column))
            )}
          </div>
        ))}
      </div>
    </div>
  );
}
