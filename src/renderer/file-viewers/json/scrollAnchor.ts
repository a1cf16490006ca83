import type { CommittedLayout } from './relayoutHold.ts';
import { ROW_ATTRIBUTE } from './rowMeasurer.ts';

export interface ScrollAnchor {
  rowId: string;
  /** How far the row's top lies below the view's. */
  offsetPx: number;
}

/** Keeps the first visible row where it is while heights above it change. */
export function createJsonScrollAnchor() {
  let scroller: Element | null = null;
  let tree: Element | null = null;
  let anchor: ScrollAnchor | null = null;
  let recordedTop = 0;
  let committed: CommittedLayout | null = null;

  function record(previous: ScrollAnchor | null) {
    if (!scroller || !tree) return;
    recordedTop = scroller.scrollTop;
    const view = scroller.getBoundingClientRect();
    const pixel = 1 / devicePixelRatio;
    anchor = null;
    for (const row of tree.querySelectorAll(`[${ROW_ATTRIBUTE}]`)) {
      const { top, bottom } = row.getBoundingClientRect();
      if (bottom < view.top + pixel || top >= view.bottom) continue;
      const found = { rowId: row.getAttribute(ROW_ATTRIBUTE) ?? '', offsetPx: top - view.top };
      const isSame = previous?.rowId === found.rowId && Math.abs(previous.offsetPx - found.offsetPx) < pixel;
      anchor = isSame ? previous : found;
      return;
    }
  }

  function keep() {
    const row = anchor && tree?.querySelector(`[${ROW_ATTRIBUTE}="${anchor.rowId}"]`);
    if (!scroller || !anchor || !row) return;
    const moved = row.getBoundingClientRect().top - scroller.getBoundingClientRect().top - anchor.offsetPx;
    if (moved !== 0) scroller.scrollBy({ top: moved, behavior: 'instant' });
    record(anchor);
  }

  return {
    read: () => anchor,
    keep,
    follow(scrollElement: Element | null, treeElement: Element | null): (() => void) | undefined {
      if (!scrollElement || !treeElement) return undefined;
      [scroller, tree] = [scrollElement, treeElement];
      const onScroll = () => {
        if (scrollElement.scrollTop !== recordedTop) record(null);
      };
      scrollElement.addEventListener('scroll', onScroll, { capture: true, passive: true });
      return () => scrollElement.removeEventListener('scroll', onScroll, { capture: true });
    },
    noteCommitted(layout: CommittedLayout) {
      const isNew = committed !== null && committed !== layout;
      committed = layout;
      if (anchor && (isNew || scroller?.scrollTop === recordedTop)) keep();
      else record(anchor);
    },
  };
}
