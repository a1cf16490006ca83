import { memo, type ReactNode, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { entryKeyOf } from '../../client/entries/entryKey.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { TranscriptRowSlot, type TranscriptRowSlotProps } from '../entry-views/shell/TranscriptRowSlot.tsx';
import {
  useRowEntrance,
  useRowLeaveAnimation,
  useRowSettleAnimation,
} from '../entry-views/shell/rowAnimations.ts';
import { rowMeasures } from '../entry-views/shell/rowMeasures.ts';
import { markdownRenderer } from '../markdown/renderers.ts';
import { mainEntryOf } from '../rows/transcriptRow.ts';
import { partsHeightPx } from '../scroller/layout/rowParts.ts';
import type { Snapshot, VirtualRowModel } from '../scroller/layout/types.ts';
import { useWindowRows } from '../scroller/react/useTranscriptScroller.ts';
import type { ScrollerHost } from '../scroller/scrollerHost.ts';
import { INDICATOR_ROW_ID } from './models/chromeRowModels.ts';
import type { RowView, TranscriptRowModel } from './models/rowModels.ts';
import type { ReleasedRoom } from './models/usePlaneRows.ts';
import type { SelectionKeeper } from './selection/selectionKeeper.ts';

type SharedProps = Pick<TranscriptRowSlotProps, 'sendStates' | 'staleWidgetIds'> & {
  scroller: ScrollerHost;
  onUnreadLineLeft: () => void;
  onEntered: ((entryKey: string) => void) | undefined;
};

interface PlaneRowsProps extends SharedProps {
  models: readonly VirtualRowModel[];
  indicator: ReactNode;
  enteringIds: ReadonlySet<string> | undefined;
  released: ReleasedRoom | null;
  focusedRowId: string | null;
  selection: SelectionKeeper;
}

const isTranscriptRow = (model: VirtualRowModel): model is TranscriptRowModel => 'view' in model;

/** Tab stops at the row that had the focus last, or else at the lowest message in view. */
function keyboardRowKeyOf(focusedRowId: string | null, { rows, geometry }: Snapshot) {
  const { scrollTopPx, viewportHeightPx } = geometry.viewport;
  const messages = rows.filter(({ model }) => model.kind === 'entry');
  const target =
    messages.find(({ rowId }) => rowId === focusedRowId) ??
    messages.findLast(({ topPx }) => topPx < scrollTopPx + viewportHeightPx);
  return target?.rowId ?? null;
}

function enteringKeyOf({ row }: TranscriptRowModel, enteringIds: ReadonlySet<string> | undefined) {
  const entry = enteringIds?.size ? mainEntryOf(row) : undefined;
  return entry && enteringIds?.has(entryKeyOf(entry)) ? entryKeyOf(entry) : null;
}

/** The mounted rows. It follows the engine's window, so the rest of the plane doesn't render while it scrolls. */
export const PlaneRows = memo(function PlaneRows({
  models,
  indicator,
  enteringIds,
  released,
  focusedRowId,
  selection,
  ...shared
}: PlaneRowsProps) {
  const { scroller } = shared;
  const rows = useWindowRows(scroller, models);
  useLayoutEffect(() => selection.restoreSelectionAfterCommit());
  const keyboardRowKey = keyboardRowKeyOf(focusedRowId, scroller.snapshot);
  // Until messages can be drawn, their plain words keep the room that they will need.
  const isPlain = useStoreSelector(markdownRenderer.loaded, (module) => module === null);

  const keys = new Set<string>();
  return rows.map((model) => {
    const { rowId } = model;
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
      <PlaneRow
        key={key}
        view={model.view}
        enteringKey={enteringKeyOf(model, enteringIds)}
        releasedBelowPx={released?.rowId === rowId ? released.px : 0}
        minHeightPx={isPlain ? partsHeightPx(model.parts) : undefined}
        {...{ rowId, keyboardRowKey, isIndicatorTrailing }}
        {...shared}
      />
    );
  });
});

type PlaneRowProps = SharedProps &
  Pick<TranscriptRowSlotProps, 'keyboardRowKey' | 'isIndicatorTrailing'> & {
    rowId: string;
    view: RowView;
    enteringKey: string | null;
    releasedBelowPx: number;
    minHeightPx: number | undefined;
  };

const PlaneRow = memo(function PlaneRow(props: PlaneRowProps) {
  const { rowId, view, scroller, enteringKey, releasedBelowPx, minHeightPx, ...rest } = props;
  const { onEntered, onUnreadLineLeft, ...slot } = rest;
  const entrance = useRowEntrance({ measureElement: scroller.rowRefs(rowId).row, enteringKey, onEntered });

  // At the end of the conversation, all rows would drop at once by the room that the indicator gives up.
  const { geometry } = scroller.snapshot;
  const index =
    releasedBelowPx > 0 && scroller.bottom.isPinnedToBottom() ? geometry.indexOf(rowId) : undefined;
  const settling = useRowSettleAnimation({
    measureElement: entrance.bindRow,
    entry: mainEntryOf(view.rows[view.index]),
    committedHeightPx: index === undefined ? undefined : geometry.heightAt(index),
    releasedBelowPx,
  });
  const settle = useEffectEvent(() => settling.settle?.());
  // A row that comes in the indicator's place has no room of its own to give up.
  const wasAboveIndicator = useRef(false);
  useLayoutEffect(() => {
    if (releasedBelowPx > 0 && wasAboveIndicator.current) settle();
    wasAboveIndicator.current = slot.isIndicatorTrailing === true;
  }, [releasedBelowPx, slot.isIndicatorTrailing]);

  const { bindRow } = useRowLeaveAnimation({
    measureElement: settling.bindRow,
    isLeaving: view.isLeaving,
    committedHeightPx: rowMeasures.unreadDividerPx,
    exitHeightPx: 0,
    onLeft: onUnreadLineLeft,
  });
  return (
    <div ref={bindRow} className="tamb-scroller__row" data-row-id={rowId} style={{ minHeight: minHeightPx }}>
      <TranscriptRowSlot
        rows={view.rows}
        index={view.index}
        unreadDividerPhase={view.isLeaving ? 'leaving' : undefined}
        {...slot}
      />
    </div>
  );
});
