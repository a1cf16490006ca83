import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { isStringArray } from '../../../foundation/validate/records.ts';
import { createPersistedSlice } from '../persistence/persistedSlice.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import { type AgentTask, type ThreadRef, threadKeyOf } from './threadMarks.ts';

/** State of each thread that is being archived, by thread key. */
export type ArchiveMarks = ReadonlyMap<string, 'archiving' | 'archived'>;

export interface ThreadArchiveDeps {
  registry: SliceRegistry;
  taskNow(thread: ThreadRef): AgentTask | undefined;
  markDone(thread: ThreadRef): Promise<void>;
}

/** The backend lists only recently finished threads, so the oldest marks hide nothing any more. */
const MOST_KEPT = 500;

/** A tracked issue ends where it is tracked. */
export const canArchive = (task: AgentTask): boolean => task.tracked === undefined;

export const isArchived = (marks: ArchiveMarks, agentId: string, task: AgentTask): boolean =>
  task.status === 'done' && marks.has(threadKeyOf({ agentId, taskId: task.id }));

/** The backend knows no archive: to archive a thread is to finish it, and to keep it off this computer's board. */
export function createThreadArchive({ registry, taskNow, markDone }: ThreadArchiveDeps) {
  const marks = createCell<ArchiveMarks>(new Map(), { name: 'thread-archive' });
  const slice = createPersistedSlice({
    registry,
    slice: 'archived-threads',
    parse: (value) => (isStringArray(value) ? value : null),
  });
  const resets = createStaleGuard();
  function set(key: string, mark: 'archiving' | 'archived' | null): void {
    const next = new Map(marks.get());
    if (mark) next.set(key, mark);
    else next.delete(key);
    marks.set(next);
    slice.write([...next.keys()].filter((marked) => next.get(marked) === 'archived').slice(-MOST_KEPT));
  }

  return {
    archiveMarks: marks as CellView<ArchiveMarks>,
    async archive(thread: ThreadRef): Promise<void> {
      const key = threadKeyOf(thread);
      const task = taskNow(thread);
      if (!task || !canArchive(task) || marks.get().get(key) === 'archiving') return;
      const wasReset = resets.watch();
      set(key, 'archiving');
      try {
        await markDone(thread);
        if (!wasReset()) set(key, 'archived');
      } catch (error) {
        if (!wasReset()) set(key, null);
        throw error;
      }
    },
    /** A thread that opens again has left the archive, and stays on the board when it is finished once more. */
    noteListed(agentId: string, tasks: readonly AgentTask[]): void {
      for (const { id: taskId, status } of tasks) {
        const key = threadKeyOf({ agentId, taskId });
        if (status === 'open' && marks.get().get(key) === 'archived') set(key, null);
      }
    },
    async restore(slot: string | null): Promise<void> {
      const keys = await slice.restore(slot);
      if (keys) marks.set(new Map([...keys.map((key) => [key, 'archived'] as const), ...marks.get()]));
    },
    reset() {
      resets.invalidate();
      slice.reset();
      marks.set(new Map());
    },
    dispose: slice.dispose,
  };
}
