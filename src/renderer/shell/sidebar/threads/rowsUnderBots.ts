import type { SidebarThreadRows } from '../../../client/activity/shownThreadIds.ts';
import type { ThreadRef } from '../../../client/activity/threadMarks.ts';
import { type BoardRow, type PendingRow, TASK_GROUPS } from '../../../tasks/board-rows/boardRows.ts';

/** The others are in the Bot's details and on the board. */
const MOST_UNDER_BOT = 3;

/** What is going on under each Bot, by status: it waits, has news or works, or is open. Pins have their own section. */
export function rowsUnderBots(
  rows: readonly BoardRow[],
  pending: readonly PendingRow[],
  open: ThreadRef | null,
): SidebarThreadRows {
  const isOpen = ({ agentId, task }: BoardRow) => agentId === open?.agentId && task.id === open.taskId;
  // Opening a thread marks it as read, which must not move it from under the pointer.
  const rankOf = (row: BoardRow) =>
    TASK_GROUPS.indexOf(isOpen(row) && row.group !== 'attention' && !row.isWorking ? 'unread' : row.group);
  const current = rows
    .filter((row) => row.task.pinnedAtMs === undefined && (row.dot !== null || row.isWorking || isOpen(row)))
    .sort((a, b) => rankOf(a) - rankOf(b));
  const threadsByBot = Map.groupBy(current, ({ agentId }) => agentId);
  const requestsByBot = Map.groupBy(
    pending.filter(({ phase }) => phase === 'working'),
    ({ submission }) => submission.agentId,
  );
  return new Map(
    [...new Set([...threadsByBot.keys(), ...requestsByBot.keys()])].map((agentId) => [
      agentId,
      {
        pendingNonces: (requestsByBot.get(agentId) ?? [])
          .slice(0, MOST_UNDER_BOT)
          .map(({ submission }) => submission.nonce),
        taskIds: (threadsByBot.get(agentId) ?? [])
          .filter((row, at) => at < MOST_UNDER_BOT || isOpen(row))
          .map(({ task }) => task.id),
      },
    ]),
  );
}
