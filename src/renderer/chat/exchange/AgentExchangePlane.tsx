import { type RefObject, useMemo, useState } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import {
  type TranscriptInteractions,
  TranscriptInteractionsProvider,
} from '../entry-views/pieces/TranscriptInteractions.tsx';
import type { PlaneHandle } from '../plane/planeHandle.ts';
import { planeKeyOf } from '../plane/planeKey.ts';
import { TranscriptPlane } from '../plane/TranscriptPlane.tsx';
import { useRowChurnReports } from '../plane/useRowChurnReports.ts';
import type { ViewedChat } from '../transcript/useSteadyAgent.ts';
import { useSilenceOnLeave } from '../voice-memos/useSilenceOnLeave.ts';
import { AgentExchangeStatusLine } from './AgentExchangeStatusLine.tsx';
import { useExchangeEntries, useUnreadableRun } from './exchangeEntries.ts';

export interface AgentExchangePlaneProps {
  chat: ViewedChat;
  peerId: string;
  planeRef: RefObject<PlaneHandle | null>;
}

/** A short exchange never fills the view, and would otherwise have the Bot's whole history read. */
const MOST_PAGES = 10;

export function AgentExchangePlane({ chat, peerId, planeRef }: AgentExchangePlaneProps) {
  const { sessionId, name } = chat;
  const agentId = chat.agent.id;
  const { transcript, cloudAgents } = useClient();
  const snapshots = transcript.snapshotsFor(agentId, { sessionId });
  const whole = useStore(snapshots);
  const entries = useExchangeEntries(whole.entries, { id: agentId, name }, peerId);
  const [pagesBefore] = useState(whole.landedOlderPages);
  const hasOlder = whole.hasOlder && whole.landedOlderPages - pagesBefore < MOST_PAGES;

  const unreadRun = useUnreadableRun(whole.entries, peerId);
  // The run's own conversation begins before the Bot's messages to it, so a failure to load it shows above those.
  const beginning = unreadRun !== null &&
    !hasOlder && {
      isOlderPageFailed: true,
      loadOlder: () => cloudAgents.retryConversation(unreadRun),
    };

  const onRowChurn = useRowChurnReports('agent-exchange');
  useSilenceOnLeave(agentId, sessionId);
  const interactions = useMemo((): TranscriptInteractions => {
    const scrollToEntry = (entryId: string) => void planeRef.current?.scrollToEntry(entryId);
    const resolveEntry = (entryId: string) => snapshots.get().entries.findLast(({ id }) => id === entryId);
    return {
      agentId,
      sessionId,
      isReadOnly: true,
      followsReferences: false,
      resolveEntry,
      isEntryInScope: (entryId) => resolveEntry(entryId) !== undefined,
      scrollToEntry,
      revealEntry: scrollToEntry,
    };
  }, [agentId, sessionId, snapshots, planeRef]);

  return (
    <TranscriptInteractionsProvider interactions={interactions}>
      <div data-transcript-frame="live">
        <TranscriptPlane
          ref={planeRef}
          planeKey={planeKeyOf({ surface: 'agent-exchange', agentId, sessionId, tunnelPeerId: peerId })}
          snapshot={{ ...whole, entries, hasOlder, ...beginning }}
          onRowChurn={onRowChurn}
          empty={
            <AgentExchangeStatusLine
              chat={chat}
              status={whole.read.status}
              isEmpty={!hasOlder && !unreadRun}
            />
          }
        />
      </div>
    </TranscriptInteractionsProvider>
  );
}
