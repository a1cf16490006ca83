import { type RefObject, use, useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { parseSetupChipId } from '../../../../card-formats/teamSharedSetup.ts';
import { parentOfSession, taskOfSession } from '../../../../foundation/model/bots/sessionIds.ts';
import { plainFileName } from '../../../../foundation/model/files/plainFileName.ts';
import { parseMessageAddress } from '../../../../foundation/model/links/referenceLinks.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import type { TranscriptSnapshot } from '../../../client/transcript/snapshot.ts';
import type { ThreadId } from '../../../client/transcript/transcriptKey.ts';
import type { TranscriptStore } from '../../../client/transcript/transcriptStore.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useOpenFile } from '../../../media/files/useFileActions.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { focusRowOnceDrawn } from '../../entry-views/shell/rowFocus.ts';
import type { PlaneHandle } from '../../plane/planeHandle.ts';
import { filesOf } from '../../rows/entryAttachments.ts';
import { isBoundaryBeforeWindow } from '../../rows/unreadDivider.ts';
import { BesideThreadContext } from '../../../client/selection/useViewedSessionId.ts';
import { text } from '../messages.ts';
import { decideJumpToEntry, type PendingJump, stampJump } from './pendingJump.ts';

export type JumpTarget = Pick<PendingJump, 'agentId' | 'entryId' | 'fileName' | 'boundaryAt'>;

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
      ({ id, entryId, fileName }) => entryId && jumpTo({ agentId: id, entryId, fileName }),
    );
  }, [desktopWindow, jumpTo, isBesideThread]);
  return [request, jumpTo];
}

/** The requests that were taken up, so that a stage that comes back, as after an exchange, doesn't jump again. */
const begun = new WeakSet<JumpRequest>();

/** Loads older pages until the target is among the rows, and shows it. After the render, so that the plane has the row. */
export function usePendingJump(
  request: JumpRequest | null,
  { agentId: currentAgentId, sessionId }: ThreadId,
  snapshot: TranscriptSnapshot,
  /** Null until its first layout is done. */
  plane: RefObject<PlaneHandle | null> | null,
  /** Hears whether older pages are searched for the target. */
  onSearching: (isSearching: boolean) => void,
): void {
  const say = useTranslate();
  const showToast = useShowToast();
  const { clock, transcript, desktopWindow } = useClient();
  const pending = useRef<{ request: JumpRequest | null; jump: PendingJump | null }>({
    request: null,
    jump: null,
  });
  const openFile = useOpenFile();
  const openFileOf = useEffectEvent(({ entryId, fileName }: PendingJump) => {
    const entry = snapshot.entries.find(({ id }) => id === entryId);
    const file = entry && filesOf(entry).find(({ name }) => fileName && name === plainFileName(fileName));
    if (file) reportOutcome('jump-to-file', openFile(file));
  });
  useEffect(() => {
    // A user who writes by now has moved on, and the jump would tear them away.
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
    const elsewhere =
      plane &&
      !holdsTarget(snapshot, pending.current.jump) &&
      chatHolding(transcript, pending.current.jump, sessionId);
    if (elsewhere && pending.current.jump.agentId === currentAgentId) {
      const { agentId: id, entryId, fileName } = pending.current.jump;
      pending.current.jump = null;
      onSearching(false);
      return desktopWindow.ingestFocusAgent({ id, entryId, fileName, ...elsewhere });
    }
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
    if (decision.kind === 'reveal' && plane?.current) {
      const found = { ...jump, entryId: idIn(snapshot.entries, jump.entryId) ?? jump.entryId };
      reveal(plane.current, found);
      openFileOf(found);
    }
  }, [
    request,
    currentAgentId,
    sessionId,
    snapshot,
    plane,
    onSearching,
    clock,
    transcript,
    desktopWindow,
    showToast,
    say,
  ]);
}

function reveal(plane: PlaneHandle, { entryId, boundaryAt }: PendingJump): void {
  if (boundaryAt !== undefined) return plane.revealBoundary(boundaryAt);
  const [rowKey, log] = [plane.scrollToEntry(entryId), plane.log()];
  if (rowKey && log) focusRowOnceDrawn(log, rowKey);
}

const holdsTarget = ({ entries, hasOlder }: TranscriptSnapshot, { entryId, boundaryAt }: PendingJump) =>
  boundaryAt === undefined
    ? idIn(entries, parseSetupChipId(entryId)?.entryId ?? entryId) !== null
    : entries.length > 0 && !isBoundaryBeforeWindow(entries, boundaryAt, hasOlder);

/** The id of a thread's entry may name the thread too, while a link to it may name the entry alone. */
function idIn(entries: TranscriptSnapshot['entries'], wanted: string): string | null {
  const isMeant = ({ id }: { id: string }) => id === wanted || parseMessageAddress(id).entryId === wanted;
  return entries.findLast(isMeant)?.id ?? null;
}

/** The other chat of this conversation that holds the target: one of its threads, or the main chat. */
function chatHolding(
  transcript: Pick<TranscriptStore, 'findEntrySessionId'>,
  { agentId, entryId, boundaryAt }: PendingJump,
  sessionId: string,
): { taskId?: string } | null {
  const key = boundaryAt === undefined ? transcript.findEntrySessionId(agentId, entryId) : null;
  if (key === null || key === sessionId || parentOfSession(key) !== parentOfSession(sessionId)) return null;
  const taskId = taskOfSession(key);
  return taskId === null ? {} : { taskId };
}
