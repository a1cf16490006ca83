import { type AgentTaskListItem, trackedTaskStatusOf } from '../../../foundation/model/bots/agentTaskList.ts';
import { taskSessionId } from '../../../foundation/model/bots/sessionIds.ts';
import type { AgentRow } from '../roster/agentRow.ts';
import { agentSessionIdOf, type SessionFacts } from '../transcript/viewedSession.ts';

export type AgentTask = AgentTaskListItem;

export const THREADS_GATE = 'tamb_tasks';

export interface ThreadRef {
  agentId: string;
  taskId: string;
}

export const threadKeyOf = ({ agentId, taskId }: ThreadRef): string => `${agentId}/${taskId}`;

export const sessionOfThread = (agent: SessionFacts | undefined, taskId: string): string =>
  taskSessionId({ taskId, parentSessionId: agentSessionIdOf(agent) });

export interface ThreadMarks {
  isWorking: boolean;
  dot: 'blocked' | 'unread' | null;
}

// LATER(subagents), LATER(cloud-agents): a thread also works while one of those does.
export function threadMarksOf(
  agent: (SessionFacts & Pick<AgentRow, 'awaitingSessionIds' | 'workingTaskSessionIds'>) | undefined,
  task: Pick<AgentTask, 'id' | 'status' | 'tracked' | 'unreadEntryId'>,
): ThreadMarks {
  const sessionId = sessionOfThread(agent, task.id);
  const isAwaiting = agent?.awaitingSessionIds?.includes(sessionId) ?? false;
  const isOpen = task.status !== 'done';
  if (task.tracked) {
    const isStarted = trackedTaskStatusOf(task.tracked.category) === 'working';
    return { isWorking: isOpen && isStarted, dot: isAwaiting ? 'blocked' : null };
  }
  if (isAwaiting) return { isWorking: false, dot: 'blocked' };
  return {
    isWorking: isOpen && (agent?.workingTaskSessionIds?.includes(sessionId) ?? false),
    dot: task.unreadEntryId === undefined ? null : 'unread',
  };
}
