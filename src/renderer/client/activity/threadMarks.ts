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

/** Only for these threads do the Bot's subagents have to be read. */
export const usesSubagents = (task: Pick<AgentTask, 'status' | 'tracked' | 'subagentIds'>): boolean =>
  task.status !== 'done' && !task.tracked && task.subagentIds !== undefined;

/** `workingIds`: the subagents and cloud agents that are at work. */
export function threadMarksOf(
  agent: (SessionFacts & Pick<AgentRow, 'awaitingSessionIds' | 'workingTaskSessionIds'>) | undefined,
  task: Pick<AgentTask, 'id' | 'status' | 'tracked' | 'unreadEntryId' | 'subagentIds' | 'cloudAgentKsIds'>,
  workingIds: readonly string[],
): ThreadMarks {
  const sessionId = sessionOfThread(agent, task.id);
  const isAwaiting = agent?.awaitingSessionIds?.includes(sessionId) ?? false;
  const isOpen = task.status !== 'done';
  if (task.tracked) {
    const isStarted = trackedTaskStatusOf(task.tracked.category) === 'working';
    return { isWorking: isOpen && isStarted, dot: isAwaiting ? 'blocked' : null };
  }
  if (isAwaiting) return { isWorking: false, dot: 'blocked' };
  const isBusy =
    agent?.workingTaskSessionIds?.includes(sessionId) ||
    [...(task.subagentIds ?? []), ...(task.cloudAgentKsIds ?? [])].some((id) => workingIds.includes(id));
  return {
    isWorking: isOpen && isBusy === true,
    dot: task.unreadEntryId === undefined ? null : 'unread',
  };
}
