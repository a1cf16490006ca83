import { taskOfSession } from '../../../../foundation/model/bots/sessionIds.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import type { ViewedChat } from '../useSteadyAgent.ts';

/** A link can name any thread. One that has messages is there, even if the Bot's list is behind. */
export function useIsThreadMissing(chat: ViewedChat): boolean {
  const { agentTasks, transcript } = useClient();
  const taskId = taskOfSession(chat.sessionId);
  const isUnlisted = useStoreSelector(
    agentTasks.tasksByAgent,
    (lists) => taskId !== null && lists.get(chat.agent.id)?.every(({ id }) => id !== taskId) === true,
  );
  return useStoreSelector(
    transcript.snapshotsFor(chat.agent.id, chat),
    ({ read, entries }) => isUnlisted && read.status !== 'loading' && entries.length === 0,
  );
}
