import { useMemo } from 'react';
import { taskOfSession } from '../../../../foundation/model/bots/sessionIds.ts';
import { THREADS_GATE } from '../../../client/activity/threadMarks.ts';
import { useFeatureGate } from '../../../client/experiments/featureGates.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';
import type { ViewedChat } from '../useSteadyAgent.ts';

/** Begins a thread at a message, and opens it. Nothing in a group or a thread, which have none. */
export function useThreadStarter({ agent: { id: agentId, isGroup }, sessionId }: ViewedChat) {
  const { agentTasks, alert } = useClient();
  const title = useTranslate()(text.threadNotStarted);
  const isOffered = useFeatureGate(THREADS_GATE) && !isGroup && taskOfSession(sessionId) === null;
  return useMemo(() => {
    if (!isOffered) return undefined;
    return (entryId: string) =>
      void agentTasks.startThread({ agentId, entryId }).catch(() => alert.alert({ kind: 'notice', title }));
  }, [isOffered, agentTasks, alert, agentId, title]);
}
