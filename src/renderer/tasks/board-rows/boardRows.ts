import type { TasksByAgent } from '../../client/activity/knownThreads.ts';
import type { TaskSubmission } from '../../client/activity/taskSubmissions.ts';
import { type ArchiveMarks, isArchived } from '../../client/activity/threadArchive.ts';
import { threadKeyOf, threadMarksOf } from '../../client/activity/threadMarks.ts';
import { type AttentionState, attentionStateOf, type MarkedThread } from '../useThreads.ts';

/** What the rows need to know of a Bot. */
export type ThreadedBot = { id: string } & NonNullable<Parameters<typeof threadMarksOf>[0]>;

/** The board's sections, in their order. */
export const TASK_GROUPS = ['attention', 'unread', 'working', 'idle', 'done'] as const;
export type TaskGroup = AttentionState | 'unread';

export interface BoardRow extends MarkedThread {
  agentId: string;
  group: TaskGroup;
  isArchived: boolean;
  atMs: number;
}

export interface PendingRow {
  submission: TaskSubmission;
  phase: NonNullable<TaskSubmission['outcome']> | 'working';
}

/** It waits for the user in its main conversation, which is no task. */
export interface WaitingBot {
  agentId: string;
  reason: string;
  sinceMs: number;
}

export type BoardItem =
  | { kind: 'status'; key: string; status: TaskGroup }
  | { kind: 'waiting'; key: string; row: WaitingBot; isFirstInSection: boolean }
  | { kind: 'pending'; key: string; row: PendingRow; isFirstInSection: boolean }
  | { kind: 'task'; key: string; row: BoardRow; isFirstInSection: boolean };

export const needsUser = ({ group }: BoardRow): boolean => group === 'attention' || group === 'unread';

function groupOf(thread: MarkedThread): TaskGroup {
  const state = attentionStateOf(thread);
  return thread.dot === 'unread' && state !== 'working' ? 'unread' : state;
}

/** The threads of these Bots, newest first. */
export const sidebarThreadRows = (
  bots: readonly ThreadedBot[],
  tasksByAgent: TasksByAgent,
  archive: ArchiveMarks,
  workingIds: readonly string[],
): BoardRow[] =>
  bots
    .flatMap((bot) =>
      (tasksByAgent.get(bot.id) ?? []).map((task): BoardRow => {
        const thread = { task, ...threadMarksOf(bot, task, workingIds) };
        return {
          ...thread,
          agentId: bot.id,
          group: groupOf(thread),
          isArchived: isArchived(archive, bot.id, task),
          atMs: Math.max(task.updatedAtMs, task.unreadAtMs ?? 0),
        };
      }),
    )
    .sort((a, b) => b.atMs - a.atMs);

export const pendingTaskRows = (
  submissions: readonly TaskSubmission[],
  bots: readonly { id: string }[],
): PendingRow[] =>
  submissions
    .filter(({ agentId }) => bots.some(({ id }) => id === agentId))
    .map((submission) => ({ submission, phase: submission.outcome ?? 'working' }));

const GROUP_OF_PHASE = {
  working: 'working',
  answered: 'done',
  unfinished: 'attention',
  undelivered: 'attention',
} as const;

/** A heading for each of these groups that has rows, then the Bots that wait, the requests and the threads. */
export const sidebarStatusSections = (
  groups: readonly TaskGroup[],
  allPending: readonly PendingRow[],
  allRows: readonly BoardRow[],
  allWaiting: readonly WaitingBot[] = [],
): BoardItem[] =>
  groups.flatMap((status): BoardItem[] => {
    const waiting = status === 'attention' ? allWaiting : [];
    const pending = allPending.filter(({ phase }) => GROUP_OF_PHASE[phase] === status);
    const rows = allRows.filter(({ group }) => group === status);
    if (waiting.length + pending.length + rows.length === 0) return [];
    return [
      { kind: 'status', key: `status:${status}`, status },
      ...waiting.map(
        (row, at): BoardItem => ({
          kind: 'waiting',
          key: `waiting:${row.agentId}`,
          row,
          isFirstInSection: at === 0,
        }),
      ),
      ...pending.map(
        (row, at): BoardItem => ({
          kind: 'pending',
          key: `pending:${row.submission.nonce}`,
          row,
          isFirstInSection: at + waiting.length === 0,
        }),
      ),
      ...rows.map(
        (row, at): BoardItem => ({
          kind: 'task',
          key: threadKeyOf({ agentId: row.agentId, taskId: row.task.id }),
          row,
          isFirstInSection: at + waiting.length + pending.length === 0,
        }),
      ),
    ];
  });
