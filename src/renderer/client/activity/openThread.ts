import type { Clock } from '../../../foundation/clock.ts';
import { taskOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { hasBegunTyping } from '../../platform/input/textFields.ts';
import type { ClientSession } from '../clientModule.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import type { SelectionStore } from '../selection/selection.ts';
import type { SessionFacts } from '../transcript/viewedSession.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import type { createAgentTaskLists } from './agentTasks.ts';
import type { TasksViewStore } from './tasksView.ts';
import { sessionOfThread, type ThreadRef, threadKeyOf } from './threadMarks.ts';

/** How the page turns to a thread that it has waited for. */
export interface ThreadArrival {
  /** Resolves once the page can turn to the thread without taking anything from the user. */
  whenReady(): Promise<void>;
  /** Opens it, and may bring along what was written meanwhile. */
  show(thread: ThreadRef, open: () => void): void;
}

export interface OpenThreadDeps {
  lists: ReturnType<typeof createAgentTaskLists>;
  source: Pick<CoordinatorSource, 'createThreadFromMessage' | 'getAgentTasks'>;
  selection: SelectionStore;
  roster: { agentNow(id: string): SessionFacts | undefined };
  tasksView: TasksViewStore;
  session: ClientSession;
  clock: Clock;
}

/** The open thread is the selection's session, and is kept nowhere else. */
export function createThreadOpener(deps: OpenThreadDeps) {
  const { lists, source, selection, roster, tasksView, session, clock } = deps;
  const openedAtMs = new Map<string, number>();
  const starting = new Set<string>();
  /** A Bot may begin the thread some time after it has agreed to. */
  const looksForNew = createRetryPolicy({
    name: 'look-for-new-thread',
    initialDelayMs: 250,
    maxDelayMs: 1000,
    maxAttempts: 6,
    clock,
  });

  const isOpen = ({ agentId, taskId }: ThreadRef) =>
    selection.readCurrentAgentId() === agentId && taskOfSession(selection.readCurrentSessionId()) === taskId;
  function closeThread(agentId: string): void {
    const isFromBoard = tasksView.snapshots.get() !== 'closed';
    selection.select(agentId, { sessionId: '' });
    if (isFromBoard) tasksView.show('board');
  }
  const noteThreadOpened = (thread: ThreadRef) => void openedAtMs.set(threadKeyOf(thread), clock.now());
  function openThread({ agentId, taskId }: ThreadRef): void {
    noteThreadOpened({ agentId, taskId });
    const isFromBoard = tasksView.snapshots.get() !== 'closed';
    selection.select(agentId, { sessionId: sessionOfThread(roster.agentNow(agentId), taskId) });
    if (isFromBoard) tasksView.show('thread');
    const entryId = lists.tasksNow(agentId).find(({ id }) => id === taskId)?.unreadEntryId;
    if (entryId) reportOutcome('agent_tasks', lists.markRead({ agentId, taskId, entryId }));
    else lists.refresh(agentId);
  }

  return {
    openThread,
    closeThread,
    /** Also for a coding run, which opens outside of the app. */
    noteThreadOpened,
    lastOpenedAtMs: (thread: ThreadRef): number | null => openedAtMs.get(threadKeyOf(thread)) ?? null,
    /**
     * Closes the thread at once. After a failure it opens again, unless the user has gone elsewhere or is writing by
     * then: the rest of the words would land in the thread.
     */
    async markDone(thread: ThreadRef): Promise<void> {
      const wasOpen = isOpen(thread);
      if (wasOpen) closeThread(thread.agentId);
      const selectCount = selection.readSelectCount();
      try {
        await lists.markDone(thread);
      } catch (error) {
        if (wasOpen && selection.readSelectCount() === selectCount && !hasBegunTyping()) openThread(thread);
        throw error;
      }
    },
    /** The answer doesn't name the thread, so it is the one that wasn't listed before. */
    async startThread(
      message: { agentId: string; entryId: string },
      { whenReady, show }: ThreadArrival,
    ): Promise<void> {
      const { agentId, entryId } = message;
      if (starting.has(entryId)) return;
      starting.add(entryId);
      const selectCount = selection.readSelectCount();
      const scope = session.accountScope();
      try {
        // Not through the store, whose read gives way to the one that the change itself sets off.
        const readTasks = async () => (await source.getAgentTasks({ agentId })).tasks;
        const known = new Set((await readTasks()).map(({ id }) => id));
        if (scope.aborted) return;
        const readNew = async () => {
          const found = (await readTasks()).filter(({ id }) => !known.has(id));
          if (found.length === 0) throw new Error('The new thread isn’t listed yet.');
          return found;
        };
        await withLostWriteCheck(
          source.createThreadFromMessage(message).then(() => []),
          readNew,
          () => true,
          scope,
        );
        const [made, another] = await looksForNew.runWithRetry(readNew, scope).catch(() => []);
        if (scope.aborted) return;
        lists.refresh(agentId);
        // The Bot has begun one too, and what the user goes on writing might land there.
        if (!made || another) return;
        await whenReady();
        if (selection.readSelectCount() !== selectCount) return;
        const thread = { agentId, taskId: made.id };
        show(thread, () => openThread(thread));
      } finally {
        starting.delete(entryId);
      }
    },
    reset() {
      openedAtMs.clear();
      starting.clear();
    },
  };
}
