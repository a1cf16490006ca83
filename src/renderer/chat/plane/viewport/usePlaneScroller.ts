import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';
import { type ScrollerOptions, transcriptScrollerConfig, transcriptWindow } from '../../scroller/options.ts';
import { type MountedScroller, useTranscriptScroller } from '../../scroller/react/useTranscriptScroller.ts';
import { createRejectionGuard } from '../models/rejectionGuard.ts';
import type { PlaneRowState } from '../models/usePlaneRows.ts';
import { planeEpochHost } from '../planeTypography.ts';
import { type SelectionKeeper, selectedRowSpan } from '../selection/selectionKeeper.ts';
import { readColumnWidthPx } from './planeColumn.ts';
import { rememberHeights, rememberPlaceTime, restoreSlotOf } from './planeMemory.ts';

/** A few words at a time are followed by a glide. Behind faster text it would trail by several lines. */
const GLIDES_UP_TO_CHARACTERS = 24;

/** Formulas have fractional heights, and the scroll position snaps by up to half a pixel on top of the tolerance. */
const config = { ...transcriptScrollerConfig, driftTolerancePx: 0.5 };

/** Menus keep hidden inputs, which take no words. */
const WRITABLE = ':read-write:not([aria-hidden="true"])';

/** A card that has been sent takes no more words, and what comes next is to be seen. */
const canFocusedRowTakeWords = () =>
  document.activeElement?.closest('[data-row-id]')?.querySelector(WRITABLE) != null;

interface ScrollerFacts {
  planeKey: string;
  rows: PlaneRowState;
  selection: SelectionKeeper;
  focusedRowId: string | null;
  /** What somebody writes in a card stays where it is, also while they press one of its buttons. */
  isWritingInRow: boolean;
  root: HTMLElement | null;
  viewport: HTMLElement | null;
}

/** The plane's engine, with the reader's place, selection and focus kept. */
export function usePlaneScroller({
  planeKey,
  rows,
  selection,
  focusedRowId,
  isWritingInRow,
  root,
  viewport,
}: ScrollerFacts): MountedScroller {
  const { engineRows, models, reason, streamedCharacters, remeasure } = rows;
  const [restoreSlot] = useState(() => restoreSlotOf(planeKey));
  const [rowsToRemeasure] = useState(createRejectionGuard);
  /** Rows in which the reader has unfolded something. */
  const [unfoldedRowIds] = useState(() => new Set<string>());

  const endpoints = useSyncExternalStore(selection.subscribe, selection.getSnapshot);
  const selectedRowIds = useMemo(() => selectedRowSpan(endpoints, models), [endpoints, models]);

  // At the end, the view follows a card that grows by what is written in it, or its buttons end up below the composer.
  const isFocusAtEnd = engineRows.findLast(({ kind }) => kind !== 'viewport-inset')?.rowId === focusedRowId;
  const holdsStill = isWritingInRow && !isFocusAtEnd && canFocusedRowTakeWords();

  const options: ScrollerOptions = {
    rows: engineRows,
    epoch: planeEpochHost,
    revisionCause: reason,
    window: {
      ...transcriptWindow,
      forcedRowIds: focusedRowId ? [...selectedRowIds, focusedRowId] : selectedRowIds,
    },
    config,
    followState: { kind: holdsStill ? 'suspended' : 'active' },
    isGenerating: streamedCharacters !== null,
    streamingFollowEligible: (streamedCharacters ?? 0) <= GLIDES_UP_TO_CHARACTERS && !prefersReducedMotion(),
    readContentWidthPx: readColumnWidthPx,
    restoreSlot,
    onDefects: (defects) => rowsToRemeasure(defects, mounted.scroller.snapshot.geometry).forEach(remeasure),
  };
  const mounted: MountedScroller = useTranscriptScroller(options);
  const { scroller } = mounted;

  useLayoutEffect(() => {
    scroller.bindScrollElement(viewport);
    return () => scroller.bindScrollElement(null);
  }, [scroller, viewport]);

  useEffect(() => {
    if (!root || !viewport) return undefined;
    const listening = new AbortController();
    const passive = { passive: true, signal: listening.signal };
    const noteUnfolded = ({ target }: Event) => {
      const rowId =
        target instanceof HTMLDetailsElement && target.closest<HTMLElement>('[data-row-id]')?.dataset.rowId;
      if (!rowId) return;
      if (target.open) unfoldedRowIds.add(rowId);
      else unfoldedRowIds.delete(rowId);
    };
    const onPress = ({ target }: Event) => {
      if (!(target instanceof Node && viewport.contains(target)))
        scroller.interruptForUserGesture(viewport.scrollTop);
    };
    root.addEventListener('pointerdown', onPress, passive);
    viewport.addEventListener('scroll', () => scroller.probe(), passive);
    // It doesn't bubble.
    viewport.addEventListener('toggle', noteUnfolded, { ...passive, capture: true });
    selection.attachRoot(viewport);
    return () => {
      listening.abort();
      selection.attachRoot(null);
    };
  }, [scroller, selection, root, viewport, unfoldedRowIds]);

  const remember = useEffectEvent(() => {
    // Another showing begins with everything folded.
    const lasting = models.filter(({ rowId }) => !unfoldedRowIds.has(rowId));
    rememberHeights(planeKey, lasting, scroller.snapshot.geometry);
    rememberPlaceTime(planeKey, models);
  });
  useLayoutEffect(() => () => remember(), []);
  return mounted;
}
