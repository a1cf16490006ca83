import { useVirtualizer } from '@tanstack/react-virtual';
import {
  type CSSProperties,
  type ReactNode,
  type RefObject,
  useCallback,
  useImperativeHandle,
  useMemo,
  useState,
} from 'react';
import { RowPosition } from './rowPosition.ts';
import { useRowSnapshot } from './rowSnapshot.ts';
import type { RowVirtualizer } from './searchMenuContext.ts';

export interface VirtualRow<Item> {
  item: Item;
  key: string | number;
  /** The group that the row belongs to. */
  group?: { key: string; label: ReactNode };
  /** Stands above the row, such as the title of its group. */
  before?: ReactNode;
  beforeEstimateSize?: number;
}

export interface VirtualRowsProps<Item> {
  rows: readonly VirtualRow<Item>[];
  /** In pixels. */
  estimateSize?: (item: Item) => number;
  /** Draws the row of an item. */
  children: (item: Item) => ReactNode;
  contentClassName?: string;
  contentStyle?: CSSProperties;
  virtualizerRef?: RefObject<RowVirtualizer | null>;
  /** The scroll area around the rows, unless told otherwise. */
  scrollElement?: HTMLElement | null;
}

const usualHeightPx = () => 30;

/** Draws only the rows in sight, and a few on either side. */
export function VirtualRows<Item>({
  rows,
  estimateSize = usualHeightPx,
  children,
  contentClassName,
  contentStyle,
  virtualizerRef,
  scrollElement,
}: VirtualRowsProps<Item>) {
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  const findScroller = useCallback((content: HTMLElement | null) => {
    setScroller(content?.closest<HTMLElement>('[data-native-scrollbar="none"]') ?? null);
  }, []);
  const { count, keySequence, estimateSequence } = useRowSnapshot(
    rows.map(({ key }) => key),
    rows.map(({ item, beforeEstimateSize = 0 }) => estimateSize(item) + beforeEstimateSize),
  );
  const getItemKey = useMemo(() => (index: number) => keySequence[index]!, [keySequence]);
  // oxlint-disable-next-line react/incompatible-library -- only a compiler that we don't use would mind
  const virtualizer = useVirtualizer<HTMLElement, HTMLElement>({
    count,
    getItemKey,
    estimateSize: (index) => estimateSequence[index]!,
    getScrollElement: () => scrollElement ?? scroller,
    overscan: 10,
    scrollPaddingStart: 20,
    scrollPaddingEnd: 20,
  });
  useImperativeHandle(virtualizerRef, () => virtualizer);

  return (
    <div
      ref={findScroller}
      role="presentation"
      data-virtual-rows=""
      className={contentClassName}
      style={{ position: 'relative', height: virtualizer.getTotalSize(), ...contentStyle }}
    >
      {virtualizer.getVirtualItems().map(({ key, index, start }) => {
        const row = rows[index];
        if (!row) return null;
        return (
          <div
            key={key}
            ref={virtualizer.measureElement}
            role="presentation"
            data-index={index}
            style={{ position: 'absolute', insetInline: 0, top: 0, transform: `translateY(${start}px)` }}
          >
            {row.before}
            <RowPosition value={{ index, count }}>{children(row.item)}</RowPosition>
          </div>
        );
      })}
    </div>
  );
}
