import { useLayoutEffect, useMemo, useReducer, useState } from 'react';
import { useCardFactsOf } from '../../cards/message/findCardFacts.ts';
import { useTranscriptInteractions } from '../../entry-views/pieces/TranscriptInteractions.tsx';
import { createRowModel } from '../../rows/rowModel.ts';
import type { VirtualRowModel } from '../../scroller/layout/types.ts';
import { useRowEstimator } from '../estimates/useRowEstimator.ts';
import type { TranscriptPlaneProps } from '../planeProps.ts';
import { useWidthEnvironment } from '../viewport/planeColumn.ts';
import { rememberedHeightsOf } from '../viewport/planeMemory.ts';
import { createChromeRowModels } from './chromeRowModels.ts';
import { createEntryFacts } from './entryFacts.ts';
import { type FoldState, rowChangeReason } from './rowChanges.ts';
import { createRowModels } from './rowModels.ts';
import { usePlaneOptions } from './usePlaneOptions.ts';

/** Keeps the first row clear of the faded edge. */
const EDGE_PX = 20;
/** The last row stands further from the composer than from the row before it. */
const ABOVE_COMPOSER_PX = 32;

export type PlaneRowState = ReturnType<typeof usePlaneRows>;

/** Room that this render gives up below a row which stays the last. */
export interface ReleasedRoom {
  rowId: string;
  px: number;
}

function createReasonTracker() {
  let last: { state: FoldState; reason: ReturnType<typeof rowChangeReason> } | undefined;
  return (state: FoldState) => {
    if (last?.state.entries !== state.entries || last.state.options !== state.options)
      last = { state, reason: last ? rowChangeReason(last.state, state) : 'install' };
    return last.reason;
  };
}

/** From the snapshot to the engine's rows: entries, their fold, estimates, models. Each step keeps what hasn't changed. */
export function usePlaneRows(
  props: TranscriptPlaneProps,
  { viewport, roomAbovePx }: { viewport: HTMLElement | null; roomAbovePx: number },
) {
  const { planeKey, snapshot, unreadLine = null, indicator = null, isTimestampOrdered = false } = props;
  const { entries, installGeneration, hasOlder } = snapshot;
  const { viewer, isReadOnly, rendersPageWidgets = false } = useTranscriptInteractions();
  const [steps] = useState(() => ({
    factsOf: createEntryFacts(),
    reasonOf: createReasonTracker(),
    rows: createRowModel(),
    models: createRowModels(),
    chrome: createChromeRowModels(),
  }));

  const { staleWidgetIds, personIds, streamedCharacters } = steps.factsOf(entries);
  const options = usePlaneOptions({
    ...snapshot,
    unreadBoundaryAt: unreadLine?.boundaryAt ?? null,
    viewerAuthId: viewer?.viewerAuthId,
    isTimestampOrdered,
    rendersPageWidgets,
    personIds,
  });
  const fold = useMemo(() => steps.rows.fold(entries, options), [steps, entries, options]);
  const reason = steps.reasonOf({ entries, options, installGeneration });

  const cardFacts = useCardFactsOf(entries, viewer);
  const { estimate, widthPx } = useRowEstimator({
    environment: useWidthEnvironment(viewport),
    rows: fold.rows,
    rowsSignature: String(installGeneration),
    scrollElement: viewport,
    staleWidgetIds,
    cardFacts,
    canAnswerCards: !isReadOnly,
  });
  const remembered = useMemo(() => rememberedHeightsOf(planeKey, widthPx), [planeKey, widthPx]);
  const models = steps.models.project(fold, { estimate, remembered, viewer, unreadLine, hasOlder });

  const hasRows = models.length > 0;
  const chrome = steps.chrome.project({
    leadingInsetPx: hasRows ? (props.leadingInsetPx ?? EDGE_PX) + roomAbovePx : 0,
    trailingRow: indicator,
    trailingInsetPx: props.trailingInsetPx ?? ABOVE_COMPOSER_PX,
  });
  useLayoutEffect(() => steps.chrome.commit(chrome));
  const [lastRow, px] = [models.at(-1), steps.chrome.releasedTailPx(chrome)];
  // A growing row takes the room by itself.
  const released: ReleasedRoom | null =
    lastRow && px > 0 && streamedCharacters === null ? { rowId: lastRow.rowId, px } : null;
  const { leading, indicator: activity, trailing } = chrome;
  const engineRows = useMemo(() => {
    const present = (...rows: (VirtualRowModel | null)[]) => rows.filter((row) => row !== null);
    return present(leading).concat(models, present(activity, trailing));
  }, [leading, models, activity, trailing]);

  const [, render] = useReducer((count: number) => count + 1, 0);
  const [remeasure] = useState(() => (rowId: string) => {
    steps.models.revise(rowId);
    render();
  });
  return {
    fold,
    options,
    reason,
    models,
    engineRows,
    staleWidgetIds,
    cardFacts,
    widthPx,
    streamedCharacters,
    released,
    remeasure,
  };
}
