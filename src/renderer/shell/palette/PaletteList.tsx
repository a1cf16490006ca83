import { type Ref, useDeferredValue, useImperativeHandle, useRef, useState } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { isSelectable, type PaletteRow, rowKeyOf } from './usePaletteEntries.ts';
import { text } from './messages.ts';
import { RowContents } from './RowContents.tsx';

/** Must match `palette.css`. */
const ROW_PX = 44;
const SECTION_PX = 28;
const VIEWPORT_PX = 440;
const PADDING_PX = 8;
const OVERSCAN_PX = 2 * ROW_PX;

export interface PaletteListHandle {
  reveal(index: number): void;
}

interface PaletteListProps {
  ref: Ref<PaletteListHandle>;
  id: string;
  rows: readonly PaletteRow[];
  query: string;
  selected: PaletteRow | undefined;
  /** The rows that show their digit. */
  numbered: readonly PaletteRow[];
  onSelect(row: PaletteRow): void;
  onActivate(row: PaletteRow): void;
}

export const rowElementId = (listId: string, index: number): string => `${listId}-${index}`;

/** Draws the rows in sight. The focus stays in the field, which has the keys. */
export function PaletteList({
  ref,
  id,
  rows,
  query,
  selected,
  numbered,
  onSelect,
  onActivate,
}: PaletteListProps) {
  const say = useTranslate();
  const scroller = useRef<HTMLDivElement>(null);
  const [scrolledPx, setScrolledPx] = useState(0);
  const isOpening = useDeferredValue(false, true);
  const tops = [0];
  for (const row of rows) tops.push(tops.at(-1)! + (row.kind === 'section' ? SECTION_PX : ROW_PX));
  const options = rows.filter(isSelectable);

  useImperativeHandle(ref, () => ({
    reveal(index) {
      const element = scroller.current;
      if (!element || (index === 0 && scrolledPx === 0)) return;
      const top = tops[rows[index - 1]?.kind === 'section' ? index - 1 : index] ?? 0;
      const leastScroll = (tops[index + 1] ?? 0) + 2 * PADDING_PX - element.clientHeight;
      element.scrollTop = Math.min(top, Math.max(element.scrollTop, leastScroll));
      setScrolledPx(element.scrollTop);
    },
  }));

  // Most openings never scroll, and each row costs time in the first frame.
  const overscanPx = scrolledPx > 0 ? OVERSCAN_PX : 0;
  const isInSight = (index: number) =>
    tops[index + 1]! > scrolledPx - overscanPx && tops[index]! < scrolledPx + VIEWPORT_PX + overscanPx;
  return (
    <div
      ref={scroller}
      id={id}
      className="tamb-palette__list"
      role="listbox"
      aria-label={say(text.results)}
      tabIndex={-1}
      hidden={rows.length === 0}
      style={{ maxHeight: VIEWPORT_PX }}
      onScroll={(event) => setScrolledPx(event.currentTarget.scrollTop)}
      onMouseDown={(event) => event.preventDefault()}
    >
      <div style={{ height: tops.at(-1) }}>
        {rows.map((row, index) => {
          if (row !== selected && !isInSight(index)) return null;
          const style = { top: tops[index] };
          if (row.kind === 'section')
            return (
              <div key={rowKeyOf(row)} className="tamb-palette__section" style={style} aria-hidden>
                {say(text[row.section])}
              </div>
            );
          return (
            <div
              key={rowKeyOf(row)}
              id={rowElementId(id, index)}
              className="tamb-palette__row"
              style={style}
              role="option"
              aria-selected={row === selected}
              aria-disabled={!isSelectable(row) || undefined}
              aria-posinset={options.indexOf(row) + 1 || undefined}
              aria-setsize={options.length}
              // Not on entering: a row that scrolls under a resting pointer must not take the selection.
              onPointerMove={() => row !== selected && isSelectable(row) && onSelect(row)}
              onClick={() => onActivate(row)}
            >
              <RowContents
                isOpening={isOpening}
                row={row}
                query={query}
                isSelected={row === selected}
                digit={numbered.indexOf(row) + 1}
              />
            </div>
          );
        })}
      </div>
    </div>
  );
}
