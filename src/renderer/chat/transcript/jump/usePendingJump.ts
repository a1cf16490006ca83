import { type RefObject, use, useCallback, useEffect, useRef, useState } from 'react';
import { parseSetupChipId } from '../../../../card-formats/teamSharedSetup.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import type { TranscriptSnapshot } from '../../../client/transcript/snapshot.ts';
import { useClient } from '../../../client/useClient.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { focusRowOnceDrawn } from '../../entry-views/shell/rowFocus.ts';
import type { PlaneHandle } from '../../plane/planeHandle.ts';
import { isBoundaryBeforeWindow } from '../../rows/unreadDivider.ts';
import { BesideThreadContext } from '../../../client/selection/useViewedSessionId.ts';
import { text } from '../messages.ts';
import { decideJumpToEntry, type PendingJump, stampJump } from './pendingJump.ts';

export type JumpTarget = Pick<PendingJump, 'agentId' | 'entryId' | 'boundaryAt'>;

/** A new object for each request. */
export type JumpRequest = JumpTarget & Pick<PendingJump, 'fromAgentId'>;

export function useJumpRequests(): [JumpRequest | null, (target: JumpTarget) => void] {
  const { selection, desktopWindow } = useClient();
  const [request, setRequest] = useState<JumpRequest | null>(null);
  const jumpTo = useCallback(
    (target: JumpTarget) => setRequest({ ...target, fromAgentId: selection.readCurrentAgentId() }),
    [selection],
  );
  const isBesideThread = use(BesideThreadContext);
  useEffect(() => {
    // Requests from outside are for the selected conversation.
    if (isBesideThread) return;
    return desktopWindow.subscribeFocusAgent(
      ({ id, entryId }) => entryId && jumpTo({ agentId: id, entryId }),
    );
  }, [desktopWindow, jumpTo, isBesideThread]);
  return [request, jumpTo];
}

/** A stage that comes back, as after an exchange, goes nowhere that the last one went. */
const begun = new WeakSet<JumpRequest>();

/** Loads older pages until the target is among the rows, and shows it. After the render, so that the plane has the row. */
export function usePendingJump(
  request: JumpRequest | null,
  currentAgentId: string,
  snapshot: TranscriptSnapshot,
  /** Null until its first layout is done. */
  plane: RefObject<PlaneHandle | null> | null,
  /** Hears whether older pages are searched for the target. */
  onSearching: (isSearching: boolean) => void,
): void {
  const say = useTranslate();
  const showToast = useShowToast();
  const { clock } = useClient();
  const pending = useRef<{ request: JumpRequest | null; jump: PendingJump | null }>({
    request: null,
    jump: null,
  });
  useEffect(() => {
    // Whoever writes by now has gone on, and would be torn away from it.
    const drop = () => {
      pending.current.jump = null;
      onSearching(false);
    };
    document.addEventListener('input', drop);
    return () => {
      document.removeEventListener('input', drop);
      onSearching(false);
    };
  }, [onSearching]);
  useEffect(() => {
    if (pending.current.request !== request) {
      const isNew = request !== null && !begun.has(request);
      pending.current = { request, jump: isNew ? { ...request, pagesRequested: 0 } : null };
      if (isNew) begun.add(request);
    }
    if (!pending.current.jump) return;
    const nowMs = clock.now();
    const jump = stampJump(pending.current.jump, currentAgentId, nowMs);
    const decision = decideJumpToEntry(jump, {
      currentAgentId,
      nowMs,
      isEntryInWindow: plane !== null && holdsTarget(snapshot, jump),
      isWindowLoading: !plane || snapshot.loadState === 'loading' || snapshot.isShowingRestoredTranscript,
      hasOlderHistory: snapshot.hasOlder,
      isLoadingOlderHistory: snapshot.isLoadingOlder,
      isOlderHistoryFailed: snapshot.isOlderPageFailed,
      window: [snapshot.installGeneration, snapshot.landedOlderPages, snapshot.discardedOlderReads].join(),
    });
    pending.current.jump = decision.kind === 'wait' ? jump : null;
    const hasAsked = jump.pagesRequested > 0 && jump.agentId === currentAgentId;
    onSearching(decision.kind === 'load-older' || (decision.kind === 'wait' && hasAsked));
    if (decision.kind === 'load-older') {
      pending.current.jump = decision.requested;
      reportOutcome('jump-to-entry', snapshot.loadOlder('reveal'));
    }
    if (decision.kind === 'unreachable')
      showToast({
        kind: 'error',
        text: say(
          snapshot.hasOlder && !snapshot.isOlderPageFailed ? text.entryFurtherBack : text.entryOutOfReach,
        ),
      });
    if (decision.kind === 'reveal' && plane?.current) reveal(plane.current, jump);
  }, [request, currentAgentId, snapshot, plane, onSearching, clock, showToast, say]);
}

function reveal(plane: PlaneHandle, { entryId, boundaryAt }: PendingJump): void {
  if (boundaryAt !== undefined) return plane.revealBoundary(boundaryAt);
  const [rowKey, log] = [plane.scrollToEntry(entryId), plane.log()];
  if (rowKey && log) focusRowOnceDrawn(log, rowKey);
}

const holdsTarget = ({ entries, hasOlder }: TranscriptSnapshot, { entryId, boundaryAt }: PendingJump) =>
  boundaryAt === undefined
    ? entries.some(({ id }) => id === (parseSetupChipId(entryId)?.entryId ?? entryId))
    : entries.length > 0 && !isBoundaryBeforeWindow(entries, boundaryAt, hasOlder);
