import { useMemo } from 'react';
import { shownValue } from '../../foundation/resources/readState.ts';
import {
  type AgentTask,
  type ThreadMarks,
  threadMarksOf,
  usesSubagents,
} from '../client/activity/threadMarks.ts';
import type { ThreadTrayFacts } from '../client/activity/threadTray.ts';
import { useRunningSubagents } from '../client/activity/useRunningSubagents.ts';
import { useWorkingCloudAgents } from '../client/cloud-agents/useWorkingCloudAgents.ts';
import { useClient } from '../client/useClient.tsx';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';

/** All that a row needs of a thread; a remembered pin has no more. */
export type ListedTask = Pick<AgentTask, 'id' | 'name' | 'status'> & Partial<AgentTask>;

export interface MarkedThread<Task extends ListedTask = AgentTask> extends ThreadMarks {
  task: Task;
}

export type AttentionState = 'attention' | 'working' | 'done' | 'idle';

export function attentionStateOf({ task, dot, isWorking }: MarkedThread<ListedTask>): AttentionState {
  if (dot === 'blocked') return 'attention';
  if (task.status === 'done') return 'done';
  return isWorking ? 'working' : 'idle';
}

export const trayFactsOf = ({ task, dot, isWorking }: MarkedThread): ThreadTrayFacts => ({
  id: task.id,
  isPinned: task.pinnedAtMs !== undefined,
  isBlocked: dot === 'blocked',
  isUnread: task.unreadEntryId !== undefined,
  isWorking,
  isFinished: task.status === 'done',
  lastMessageAtMs: Math.max(task.updatedAtMs, task.unreadAtMs ?? 0),
});

const noTasks: readonly AgentTask[] = [];

/** A Bot's own threads, or those that its routines began. */
export const useListedTasks = (agentId: string, list: 'tasks' | 'automationTasks'): readonly AgentTask[] =>
  useStoreSelector(
    useClient().agentTasks.snapshotsFor(agentId),
    (state) => shownValue(state)?.[list] ?? noTasks,
  );

export function useMarkedThreads<Task extends ListedTask>(
  agentId: string,
  tasks: readonly Task[],
): MarkedThread<Task>[] {
  const subagentIds = useRunningSubagents(tasks.some(usesSubagents) ? agentId : null);
  const cloudAgentIds = useWorkingCloudAgents(tasks);
  const marks = useStoreSelector(useClient().displayedRoster, ({ agentsById }) =>
    tasks.map((task) => threadMarksOf(agentsById.get(agentId), task, [...subagentIds, ...cloudAgentIds])),
  );
  return useMemo(() => tasks.map((task, at) => ({ task, ...marks[at]! })), [tasks, marks]);
}
