import { useEffect, useImperativeHandle, useLayoutEffect, useState } from 'react';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { placeUnreadDivider } from '../../rows/unreadDivider.ts';
import type { ScrollerHost } from '../../scroller/scrollerHost.ts';
import { createSettleBurstTracker, type SettleBurstTracker } from '../models/rowInvalidations.ts';
import type { PlaneRowState } from '../models/usePlaneRows.ts';
import type { PlaneHandle } from '../planeHandle.ts';
import type { TranscriptPlaneProps } from '../planeProps.ts';
import { createPlaneHandle } from './planeNavigation.ts';

interface HandleFacts {
  props: TranscriptPlaneProps;
  rows: PlaneRowState;
  viewport: HTMLElement | null;
  /** Makes a short conversation long enough for a row to be kept in place. */
  makeScrollable(): void;
}

function newMessageCountOf({ props: { snapshot }, rows: { fold, options } }: HandleFacts): number | null {
  const divider = placeUnreadDivider(fold.rows, {
    entries: snapshot.entries,
    boundaryAt: options.unreadBoundaryAt ?? null,
    unreadAnchor: options.unreadAnchor,
    mayHoldOlderHistory: snapshot.hasOlder,
    cloudAgentPeerIds: snapshot.cloudAgentPeerIds,
    viewerAuthId: options.groupChatViewer?.authId,
  });
  return divider?.newMessageCount ?? null;
}

function createHandleOwner(scroller: ScrollerHost, first: HandleFacts) {
  let facts = first;
  let gestures: SettleBurstTracker | undefined;
  return {
    handle: createPlaneHandle(scroller, {
      rows: () => facts.rows.fold.rows,
      log: () => facts.viewport,
      newMessageCount: () => newMessageCountOf(facts),
      makeScrollable: () => facts.makeScrollable(),
      onRevealInGroup: (...group) => facts.props.onRevealInGroup?.(...group),
      onRowGesture: (rowId) => gestures?.notifyGesture(rowId),
    }),
    accept(next: HandleFacts) {
      facts = next;
    },
    /** A row that the user opens and closes quickly must not be taken for one that flutters by itself. */
    trackGestures() {
      gestures = createSettleBurstTracker({
        schedule: (run, delayMs) => createDelayPolicy({ name: 'row-invalidations', delayMs }).arm(run),
        mint: (rowId) => facts.rows.remeasure(rowId),
      });
      return gestures.dispose;
    },
  };
}

/** Makes the handle and gives it to the plane's `ref`. */
export function usePlaneHandle(scroller: ScrollerHost, facts: HandleFacts): PlaneHandle {
  const [owner] = useState(() => createHandleOwner(scroller, facts));
  useLayoutEffect(() => owner.accept(facts));
  useEffect(() => owner.trackGestures(), [owner]);
  const { handle } = owner;
  // Only once the engine has its element: before that, no target could be centred.
  const isBound = facts.viewport !== null;
  useImperativeHandle<PlaneHandle | null, PlaneHandle | null>(
    facts.props.ref,
    () => (isBound ? handle : null),
    [handle, isBound],
  );
  return handle;
}
