import { useCallback, useSyncExternalStore } from 'react';
import { clamp } from '../../foundation/clamp.ts';

export interface ListWindowParameters {
  scrollEl: HTMLElement | null;
  rowCount: number;
  /** The height of a row with its gap. */
  rowPitchPx: number;
  /** The height of what lies above the first row. */
  leadingOffsetPx: number;
}

/** Rows drawn beyond either edge, so that scrolling doesn't show gaps. */
const spareRows = 6;
/** Height of the list before it has been laid out. */
const assumedHeightPx = 800;

/** The rows to draw, from `start` up to `end`. */
export function useListWindow(parameters: ListWindowParameters): { start: number; end: number } {
  const { scrollEl, rowCount, rowPitchPx, leadingOffsetPx } = parameters;
  const subscribe = useCallback((onChange: () => void) => watchScrolling(scrollEl, onChange), [scrollEl]);
  // Whole rows, so that scrolling within one renders nothing anew.
  const rowAt = (offsetPx: number) => Math.floor((offsetPx - leadingOffsetPx) / rowPitchPx);
  const topPx = () => scrollEl?.scrollTop ?? 0;
  const heightPx = () => scrollEl?.clientHeight || assumedHeightPx;
  const first = useSyncExternalStore(subscribe, () => rowAt(topPx()));
  const last = useSyncExternalStore(subscribe, () => rowAt(topPx() + heightPx()));

  const within = (row: number) => clamp(row, 0, rowCount);
  return { start: within(first - spareRows), end: within(last + 1 + spareRows) };
}

function watchScrolling(element: HTMLElement | null, onChange: () => void): () => void {
  if (!element) return () => {};
  element.addEventListener('scroll', onChange, { passive: true });
  const sizes = new ResizeObserver(onChange);
  sizes.observe(element);
  return () => {
    element.removeEventListener('scroll', onChange);
    sizes.disconnect();
  };
}
