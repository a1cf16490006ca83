import type { JsonRow } from './flatten.ts';
import { foldRowMeasurement, type RowHeights, type RowMeasurement } from './rowHeights.ts';

/** What the last render drew, and by which heights. */
export interface CommittedLayout {
  /** The rows that the indexes refer to. */
  rows: readonly JsonRow[];
  rowHeights: RowHeights;
  /** Indexes of the drawn rows. */
  covering: readonly number[];
  hasUnmeasuredRows: boolean;
}

interface Hold {
  rows: readonly JsonRow[];
  covering: readonly number[];
  heightsBefore: RowHeights;
  isLaidOut: boolean;
}

/**
 * Keeps the drawn rows the same while their heights settle. Otherwise new heights would move rows out of the view
 * and others into it, whose heights are new in turn.
 */
export function createRelayoutHold() {
  let committed: CommittedLayout | null = null;
  let hold: Hold | null = null;
  return {
    /** The indexes to draw, if these are still the rows. */
    read: (rows: readonly JsonRow[]): readonly number[] | null =>
      hold?.rows === rows ? hold.covering : null,
    noteCommitted(layout: CommittedLayout) {
      committed = layout;
      if (hold?.rows !== layout.rows) hold = null;
      if (hold && layout.rowHeights !== hold.heightsBefore && !layout.hasUnmeasuredRows)
        hold.isLaidOut = true;
    },
    holdIfRelaidOut(measurement: RowMeasurement) {
      if (!committed || (hold && !hold.isLaidOut)) return;
      const { rows, rowHeights, covering } = committed;
      if (foldRowMeasurement(rowHeights, measurement) === rowHeights) return;
      hold = { rows, covering: hold?.covering ?? covering, heightsBefore: rowHeights, isLaidOut: false };
    },
    endAtScroll(scroller: Element): () => void {
      const onScroll = () => {
        if (hold?.isLaidOut) hold = null;
      };
      scroller.addEventListener('scroll', onScroll, { passive: true });
      return () => scroller.removeEventListener('scroll', onScroll);
    },
  };
}
