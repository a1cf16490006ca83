import { shownValue } from '../../../foundation/resources/readState.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';
import { allTasksOf } from './agentTasks.ts';
import type { AgentTask, ThreadRef } from './threadMarks.ts';

export const useAgentTask = ({ agentId, taskId }: ThreadRef): AgentTask | undefined =>
  useStoreSelector(useClient().agentTasks.snapshotsFor(agentId), (state) =>
    allTasksOf(shownValue(state)).find(({ id }) => id === taskId),
  );
