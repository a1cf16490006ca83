import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { clamp } from '../../../foundation/clamp.ts';

/** A half-open range of line indexes. */
export interface LineWindow {
  start: number;
  end: number;
}

const EMPTY: LineWindow = { start: 0, end: 0 };

/** A window's edges lie on multiples of this, at least this far out of sight, so it seldom changes. */
export const WINDOW_STEP = 16;

export interface WindowGeometry {
  lineCount: number;
  linePitchPx: number;
  blockTopPx: number;
  viewportTopPx: number;
  viewportBottomPx: number;
}

function within({ start, end }: LineWindow, lineCount: number): LineWindow {
  const cut = { start: clamp(start, 0, lineCount), end: clamp(end, 0, lineCount) };
  return cut.start < cut.end ? cut : EMPTY;
}

export function computeLineWindow(geometry: WindowGeometry): LineWindow {
  const { lineCount, linePitchPx, blockTopPx, viewportTopPx, viewportBottomPx } = geometry;
  if (!(linePitchPx > 0)) return EMPTY;
  const stepAt = (px: number) => (px - blockTopPx) / linePitchPx / WINDOW_STEP;
  const start = (Math.floor(stepAt(viewportTopPx)) - 1) * WINDOW_STEP;
  const end = (Math.ceil(stepAt(viewportBottomPx)) + 1) * WINDOW_STEP;
  return within({ start, end }, lineCount);
}

export interface LineWindowOptions {
  contentRef: RefObject<Element | null>;
  viewport: Element | null;
  lineCount: number;
  enabled: boolean;
}

export function useVisibleLineWindow({
  contentRef,
  viewport,
  lineCount,
  enabled,
}: LineWindowOptions): LineWindow {
  const [visible, setVisible] = useState(EMPTY);
  const latest = useRef(EMPTY);

  useLayoutEffect(() => {
    const content = contentRef.current;
    if (!enabled || !viewport || !content) return undefined;
    const measure = (commit: (change: () => void) => void) => {
      const block = content.getBoundingClientRect();
      const view = viewport.getBoundingClientRect();
      const next = computeLineWindow({
        lineCount,
        linePitchPx: block.height / lineCount,
        blockTopPx: block.top,
        viewportTopPx: view.top,
        viewportBottomPx: view.bottom,
      });
      if (next.start === latest.current.start && next.end === latest.current.end) return;
      latest.current = next;
      commit(() => setVisible(next));
    };
    measure((change) => change());

    // The rows must be there in the frame that scrolled to them.
    const follow = () => measure(flushSync);
    viewport.addEventListener('scroll', follow, { passive: true });
    const observer = typeof ResizeObserver === 'undefined' ? null : new ResizeObserver(follow);
    for (const element of [viewport, ...viewport.children]) observer?.observe(element);
    return () => {
      viewport.removeEventListener('scroll', follow);
      observer?.disconnect();
    };
  }, [contentRef, viewport, lineCount, enabled]);

  if (!enabled) return { start: 0, end: lineCount };
  return viewport ? within(visible, lineCount) : EMPTY;
}

/** The nearest element around this one that scrolls up and down. */
export function viewportAround(element: Element): Element | null {
  let around = element.parentElement;
  while (around && !/auto|scroll/.test(getComputedStyle(around).overflowY)) around = around.parentElement;
  return around;
}
