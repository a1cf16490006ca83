import { type RefObject, useLayoutEffect, useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import { clamp } from '../../../foundation/clamp.ts';
import type { JsonRow } from './flatten.ts';
import { type CommittedLayout, createRelayoutHold } from './relayoutHold.ts';
import {
  chooseRowsToMeasure,
  estimateRowLayout,
  foldRowMeasurement,
  startingRowHeights,
} from './rowHeights.ts';
import { createJsonRowMeasurer } from './rowMeasurer.ts';
import { oneLineTextOf } from './rowTexts.ts';
import { rowAtHeight, rowStartsOf } from './rowWindow.ts';
import { createJsonScrollAnchor } from './scrollAnchor.ts';

/** Rows drawn beyond either edge of the view. The drawn range also moves in steps of this size. */
const SPARE_ROWS = 16;

interface JsonLayoutOptions {
  scroller: RefObject<HTMLElement | null>;
  tree: RefObject<HTMLElement | null>;
  /** Rows that are drawn wherever they lie. */
  keptIds: readonly string[];
}

/** Which rows to draw, which to measure, and how tall each is. */
export function useJsonLayout(rows: readonly JsonRow[], { scroller, tree, keptIds }: JsonLayoutOptions) {
  const [hold] = useState(createRelayoutHold);
  const [anchor] = useState(createJsonScrollAnchor);
  const [heights, setHeights] = useState(() => startingRowHeights(devicePixelRatio));
  const [measurer] = useState(() =>
    createJsonRowMeasurer((measurement) => {
      hold.holdIfRelaidOut(measurement);
      setHeights((before) => foldRowMeasurement(before, measurement));
    }),
  );
  const [view, setView] = useState({ topPx: 0, heightPx: 1000 });

  const texts = useMemo(() => rows.map(oneLineTextOf), [rows]);
  const { layoutUnits, pendingIndexes } = useMemo(
    () => estimateRowLayout(rows, texts, heights),
    [rows, texts, heights],
  );
  const starts = useMemo(() => rowStartsOf(layoutUnits), [layoutUnits]);
  const rowAt = (px: number) => rowAtHeight(starts, px * heights.devicePixelRatio);
  const start = clamp(Math.floor(rowAt(view.topPx) / SPARE_ROWS - 1) * SPARE_ROWS, 0, rows.length);
  const lowest = rowAt(view.topPx + view.heightPx);
  const end = clamp(Math.ceil(lowest / SPARE_ROWS + 1) * SPARE_ROWS, 0, rows.length);

  const held = hold.read(rows);
  const kept = useMemo(() => {
    const ids = new Set(keptIds);
    return rows.flatMap(({ id }, index) => (ids.has(id) ? index : []));
  }, [rows, keptIds]);
  const covering = useMemo(() => {
    const inView = held ?? Array.from({ length: end - start }, (_, at) => start + at);
    return [...new Set([...kept, ...inView])].toSorted((one, other) => one - other);
  }, [held, kept, start, end]);

  // Once something in view must be measured, its neighbours are measured too.
  const mustMeasure = chooseRowsToMeasure(pendingIndexes, texts, { start, end }, false).length > 0;
  const staged = mustMeasure ? chooseRowsToMeasure(pendingIndexes, texts, { start, end }, true) : [];

  const layout = useMemo<CommittedLayout>(
    () => ({ rows, rowHeights: heights, covering, hasUnmeasuredRows: mustMeasure }),
    [rows, heights, covering, mustMeasure],
  );
  useLayoutEffect(() => {
    // `hold` compares new measurements with the layout that is drawn now.
    hold.noteCommitted(layout);
    measurer.measureStaged();
    anchor.noteCommitted(layout);
  });

  useLayoutEffect(() => {
    const element = scroller.current;
    if (!element) return undefined;
    const endHold = hold.endAtScroll(element);
    const stopAnchor = anchor.follow(element, tree.current);
    const read = () => setView({ topPx: element.scrollTop, heightPx: element.clientHeight });
    // The rows must be drawn in the same frame that scrolls to them.
    const follow = () => flushSync(read);
    element.addEventListener('scroll', follow, { passive: true });
    const sizes = new ResizeObserver(read);
    sizes.observe(element);
    return () => {
      endHold();
      stopAnchor?.();
      element.removeEventListener('scroll', follow);
      sizes.disconnect();
    };
  }, [hold, anchor, scroller, tree]);

  const pageRows = Math.max(
    1,
    Math.floor((view.heightPx * heights.devicePixelRatio) / heights.estimateUnits) - 1,
  );
  return { heights, layoutUnits, covering, staged, measurer, pageRows };
}
