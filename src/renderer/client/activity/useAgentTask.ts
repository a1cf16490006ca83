import { shownValue } from '../../../foundation/resources/readState.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';
import { allTasksOf } from './knownThreads.ts';
import { type AgentTask, type ThreadRef, threadKeyOf } from './threadMarks.ts';

/** The thread from the Bot's list, or as it was last seen there. */
export function useAgentTask(thread: ThreadRef): AgentTask | undefined {
  const { agentTasks } = useClient();
  const listed = useStoreSelector(agentTasks.snapshotsFor(thread.agentId), (state) =>
    allTasksOf(shownValue(state)).find(({ id }) => id === thread.taskId),
  );
  const seen = useStoreSelector(agentTasks.seenTaskSnapshots, (tasks) => tasks.get(threadKeyOf(thread)));
  return listed ?? seen;
}
