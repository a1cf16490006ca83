import { type RefObject, useMemo } from 'react';
import { pullRequestLinksIn } from '../../../client/cloud-agents/cloudAgentRuns.ts';
import { useFeatureGate } from '../../../client/experiments/featureGates.ts';
import { useClient } from '../../../client/useClient.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { focusComposer, setReplyTarget } from '../../composer/intake/fillComposer.ts';
import type {
  SendActions,
  TranscriptInteractions,
} from '../../entry-views/pieces/TranscriptInteractions.tsx';
import type { Exchange } from '../../exchange/exchangeEntries.ts';
import type { PlaneHandle } from '../../plane/planeHandle.ts';
import { entryTextOf } from '../../rows/entryTraits.ts';
import type { JumpTarget } from '../jump/usePendingJump.ts';
import type { ViewedChat } from '../useSteadyAgent.ts';
import { composerPlaceOf, slotKeyOf } from '../../../client/send/drafts/slotKeys.ts';
import { useThreadStarter } from './useThreadStarter.ts';

export interface ChatHandlers {
  plane: RefObject<PlaneHandle | null>;
  sendActions: SendActions;
  jumpTo: (target: JumpTarget) => void;
  openExchange: (exchange: Exchange) => void;
}

/** What the rows of a Bot's chat may ask of it. The same object while words stream in. */
export function useChatInteractions(
  chat: ViewedChat,
  { plane, sendActions, jumpTo, openExchange }: ChatHandlers,
): TranscriptInteractions {
  const client = useClient();
  const { id: agentId, isGroup, viewerIsOwner = true } = chat.agent;
  const { sessionId } = chat;
  const slotKey = slotKeyOf(composerPlaceOf(agentId, sessionId));
  const onCreateThread = useThreadStarter(chat);
  const viewerAuthId = useStoreSelector(client.auth.snapshots, ({ status }) =>
    status.kind === 'logged-in' ? status.authId : undefined,
  );
  const isTransportDown = useStoreSelector(
    client.connection.snapshots,
    ({ transport }) => transport === 'down',
  );
  const rendersPageWidgets = useFeatureGate('orvo_bot_library_pages');
  return useMemo((): TranscriptInteractions => {
    const { snapshotsFor, conversationFor } = client.transcript;
    const find = (chat: typeof snapshotsFor, id: string) =>
      chat(agentId, { sessionId })
        .get()
        .entries.findLast((entry) => entry.id === id);
    const resolveEntry = (id: string) => find(snapshotsFor, id) ?? find(conversationFor, id);
    const showEntry = (entryId: string) => jumpTo({ agentId, entryId });
    return {
      agentId,
      sessionId,
      groupChatId: isGroup ? agentId : undefined,
      viewer: viewerAuthId === undefined ? undefined : { viewerAuthId, viewerIsOwner },
      isReadOnly: false,
      rendersPageWidgets,
      isTransportDown,
      sendActions,
      resolveEntry,
      isEntryInScope: (id) => find(snapshotsFor, id) !== undefined,
      scrollToEntry: showEntry,
      revealEntry: showEntry,
      holdEntry: (entryId, mode) => plane.current?.holdEntry(entryId, mode),
      onReply: (target) => setReplyTarget(client, slotKey, { ...target, replySessionId: sessionId }),
      onAfterSendAction: () => focusComposer(client, slotKey),
      openAgentExchange: ({ id, kind }, name) =>
        openExchange({ peerId: id, peerName: name, isWithCloudAgent: kind === 'cloud-agent' }),
      ...(onCreateThread && { onCreateThread }),
      prefetchAgentExchange(peerId, reference, signal) {
        const named = reference && resolveEntry(reference.entryId);
        const links = pullRequestLinksIn([(named && entryTextOf(named)) ?? '']);
        reportOutcome('warm-up', client.cloudAgents.prefetchConversation(peerId, signal, links));
      },
    };
  }, [
    client,
    agentId,
    sessionId,
    isGroup,
    viewerAuthId,
    viewerIsOwner,
    isTransportDown,
    rendersPageWidgets,
    sendActions,
    plane,
    jumpTo,
    openExchange,
    slotKey,
    onCreateThread,
  ]);
}
