import { memo, type ReactNode, useLayoutEffect } from 'react';
import { TranscriptRowSlot, type TranscriptRowSlotProps } from '../entry-views/shell/TranscriptRowSlot.tsx';
import { useRowLeaveAnimation } from '../entry-views/shell/rowAnimations.ts';
import { rowMeasures } from '../entry-views/shell/rowMeasures.ts';
import type { Snapshot, VirtualRowModel, WindowRow } from '../scroller/layout/types.ts';
import { useWindowRows } from '../scroller/react/useTranscriptScroller.ts';
import type { ScrollerHost } from '../scroller/scrollerHost.ts';
import { INDICATOR_ROW_ID } from './models/chromeRowModels.ts';
import type { RowView, TranscriptRowModel } from './models/rowModels.ts';
import type { SelectionKeeper } from './selection/selectionKeeper.ts';

type SharedProps = Pick<TranscriptRowSlotProps, 'sendStates' | 'staleWidgetIds'> & {
  scroller: ScrollerHost;
  onUnreadLineLeft: () => void;
};

interface PlaneRowsProps extends SharedProps {
  indicator: ReactNode;
  focusedRowId: string | null;
  selection: SelectionKeeper;
}

const isTranscriptRow = (model: VirtualRowModel): model is TranscriptRowModel => 'view' in model;

/** Tab stops at the row that had the focus last, or else at the lowest message in view. */
function keyboardRowKeyOf(rows: readonly WindowRow[], focusedRowId: string | null, { geometry }: Snapshot) {
  const { scrollTopPx, viewportHeightPx } = geometry.viewport;
  const messages = rows.filter(({ model }) => model.kind === 'entry');
  const target =
    messages.find(({ rowId }) => rowId === focusedRowId) ??
    messages.findLast(({ topPx }) => topPx < scrollTopPx + viewportHeightPx);
  return target?.rowId ?? null;
}

/** The mounted rows. It follows the engine's window, so the rest of the plane doesn't render while it scrolls. */
export const PlaneRows = memo(function PlaneRows({
  indicator,
  focusedRowId,
  selection,
  ...shared
}: PlaneRowsProps) {
  const { scroller } = shared;
  const rows = useWindowRows(scroller);
  useLayoutEffect(() => selection.restoreSelectionAfterCommit());
  const keyboardRowKey = keyboardRowKeyOf(rows, focusedRowId, scroller.snapshot);

  const keys = new Set<string>();
  return rows.map(({ rowId, model }) => {
    if (rowId === INDICATOR_ROW_ID)
      return (
        <div key={rowId} ref={scroller.rowRefs(rowId).row} className="tamb-scroller__row" data-row-id={rowId}>
          {indicator}
        </div>
      );
    if (!isTranscriptRow(model)) return null;
    // A sent message keeps its element when it is confirmed under another id.
    const key = keys.has(model.identity.rowKey) ? rowId : model.identity.rowKey;
    keys.add(key);
    const isIndicatorTrailing = Boolean(indicator) && model.view.index === model.view.rows.length - 1;
    return (
      <PlaneRow key={key} view={model.view} {...{ rowId, keyboardRowKey, isIndicatorTrailing }} {...shared} />
    );
  });
});

type PlaneRowProps = SharedProps &
  Pick<TranscriptRowSlotProps, 'keyboardRowKey' | 'isIndicatorTrailing'> & { rowId: string; view: RowView };

const PlaneRow = memo(function PlaneRow({ rowId, view, scroller, onUnreadLineLeft, ...slot }: PlaneRowProps) {
  const { bindRow } = useRowLeaveAnimation({
    measureElement: scroller.rowRefs(rowId).row,
    isLeaving: view.isLeaving,
    committedHeightPx: rowMeasures.unreadDividerPx,
    exitHeightPx: 0,
    onLeft: onUnreadLineLeft,
  });
  return (
    <div ref={bindRow} className="tamb-scroller__row" data-row-id={rowId}>
      <TranscriptRowSlot
        rows={view.rows}
        index={view.index}
        unreadDividerPhase={view.isLeaving ? 'leaving' : undefined}
        {...slot}
      />
    </div>
  );
});
