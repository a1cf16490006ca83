import { useMemo } from 'react';
import { taskOfSession } from '../../../../foundation/model/bots/sessionIds.ts';
import { THREADS_GATE } from '../../../client/activity/threadMarks.ts';
import { useFeatureGate } from '../../../client/experiments/featureGates.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import { slotKeyOf } from '../../../client/send/drafts/slotKeys.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { composerRegistryOf } from '../../composer/composerRegistry.ts';
import { draftOf, isVacant } from '../../composer/intake/fillComposer.ts';
import { moveDraft, untilWordComposed } from '../../new-chat/staging.ts';
import { text } from '../messages.ts';
import type { ViewedChat } from '../useSteadyAgent.ts';

/** Begins a thread at a message, and opens it. Undefined in a group or a thread, where no thread can begin. */
export function useThreadStarter({ agent: { id: agentId, isGroup }, sessionId }: ViewedChat) {
  const client = useClient();
  const say = useTranslate();
  const showToast = useShowToast();
  const isOffered = useFeatureGate(THREADS_GATE) && !isGroup && taskOfSession(sessionId) === null;
  return useMemo(() => {
    if (!isOffered) return undefined;
    return (entryId: string) => {
      const isBegun = !isVacant(draftOf(client, agentId)) || composerRegistryOf(client).intakes.has(agentId);
      const hideToast = showToast({ kind: 'info', text: say(text.startingThread) });
      client.agentTasks
        .startThread(
          { agentId, entryId },
          {
            whenReady: () => untilWordComposed(client, agentId),
            show(thread, open) {
              // What the user has begun to write meanwhile is meant for the thread, unless it answers another message.
              const isForThread = !isBegun && draftOf(client, agentId).replyToId === undefined;
              if (isForThread) moveDraft(client, agentId, slotKeyOf(thread), open);
              else open();
            },
          },
        )
        .finally(hideToast)
        .catch(() => client.alert.alert({ kind: 'notice', title: say(text.threadNotStarted) }));
    };
  }, [isOffered, client, agentId, say, showToast]);
}
