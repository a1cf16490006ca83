import { type RefObject, useCallback, useMemo, useState } from 'react';
import type { TranscriptSnapshot } from '../../../client/transcript/snapshot.ts';
import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';
import { useTranscriptInteractions } from '../../entry-views/pieces/TranscriptInteractions.tsx';
import { useRowChurnReports } from '../../plane/useRowChurnReports.ts';
import { useSteadyEntries } from '../../plane/models/useSteadyEntries.ts';
import type { PlaneHandle } from '../../plane/planeHandle.ts';
import type { TranscriptPlaneProps } from '../../plane/planeProps.ts';
import { TranscriptPlane } from '../../plane/TranscriptPlane.tsx';
import { findWaitingEntries } from '../../rows/openQuestion.ts';
import { useSetupRows } from '../../rows/setup/useSetupRows.ts';
import { useEnteringRowIds } from './enteringRows.ts';
import type { JumpTarget } from '../jump/usePendingJump.ts';
import { useWorkingLine } from '../../working-line/useWorkingLine.tsx';
import { TranscriptPlaceholder } from '../states/TranscriptPlaceholder.tsx';
import type { ViewedChat } from '../useSteadyAgent.ts';
import { PlaneControls } from './PlaneControls.tsx';
import { useUnreadLine } from '../../entry-views/unread/useUnreadLine.ts';

export interface ChatPlaneProps extends Pick<TranscriptPlaneProps, 'planeKey' | 'firstLayoutScope'> {
  chat: ViewedChat;
  snapshot: TranscriptSnapshot;
  isCovered: boolean;
  planeRef: RefObject<PlaneHandle | null>;
  jumpTo: (target: JumpTarget) => void;
}

/** One visit to a conversation: its rows, and what stands among and over them. */
export function ChatPlane({ chat, planeRef, jumpTo, ...planeProps }: ChatPlaneProps) {
  const { snapshot, isCovered } = planeProps;
  const agentId = chat.agent.id;
  const [animatesEntrances] = useState(() => !prefersReducedMotion());
  const setup = useSetupRows({
    agentId,
    snapshot,
    planeKey: planeProps.planeKey,
    isPacing: animatesEntrances,
  });
  const shown = useMemo(
    () => (setup ? { ...snapshot, entries: setup.entries } : snapshot),
    [snapshot, setup],
  );
  const last = shown.entries.at(-1);
  const { installGeneration } = snapshot;
  const indicator = useWorkingLine(agentId, chat.sessionId, { last, installGeneration }, setup);
  const unread = useUnreadLine(
    { agentId, sessionId: chat.sessionId },
    last !== undefined && snapshot.sendStates.has(last.id),
  );
  const entering = useEnteringRowIds(agentId, animatesEntrances);
  const steadyEntries = useSteadyEntries(snapshot.entries);
  const viewerAuthId = useTranscriptInteractions().viewer?.viewerAuthId;
  const waitingChip = setup?.waitingChip;
  const waiting = useMemo(
    () => [...findWaitingEntries(steadyEntries, viewerAuthId), ...(waitingChip ? [waitingChip] : [])],
    [steadyEntries, viewerAuthId, waitingChip],
  );
  const [plane, setPlane] = useState<PlaneHandle | null>(null);
  const bindPlane = useCallback(
    (handle: PlaneHandle | null) => {
      planeRef.current = handle;
      setPlane(handle);
    },
    [planeRef],
  );
  const jumpToBoundary = useCallback(
    (boundaryAt: number) => jumpTo({ agentId, entryId: '', boundaryAt }),
    [jumpTo, agentId],
  );
  const jumpToEntry = useCallback((entryId: string) => jumpTo({ agentId, entryId }), [jumpTo, agentId]);
  const onRowChurn = useRowChurnReports('chat');
  return (
    <TranscriptPlane
      {...planeProps}
      {...entering}
      snapshot={shown}
      ref={bindPlane}
      indicator={indicator}
      unreadLine={unread.line}
      onUnreadLineLeft={unread.onLeft}
      onRowChurn={onRowChurn}
      empty={<TranscriptPlaceholder chat={chat} read={snapshot.read} />}
    >
      {plane && (
        <PlaneControls
          {...{ plane, waiting, isCovered, agentId }}
          sessionId={chat.sessionId}
          boundaryAt={unread.line?.boundaryAt ?? null}
          noteInView={unread.noteInView}
          dismiss={unread.dismiss}
          onJumpToEntry={jumpToEntry}
          onJumpToBoundary={jumpToBoundary}
        />
      )}
    </TranscriptPlane>
  );
}
