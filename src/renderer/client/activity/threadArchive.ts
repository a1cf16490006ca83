import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { type AgentTask, type ThreadRef, threadKeyOf } from './threadMarks.ts';

/** By thread key. */
export type ArchiveMarks = ReadonlyMap<string, 'archiving' | 'archived'>;

export interface ThreadArchiveDeps {
  taskNow(thread: ThreadRef): AgentTask | undefined;
  markDone(thread: ThreadRef): Promise<void>;
}

/** A tracked issue ends where it is tracked. */
export const canArchive = (task: AgentTask): boolean => task.tracked === undefined;

/** A thread that opens again comes back by itself. */
export const isArchived = (marks: ArchiveMarks, agentId: string, task: AgentTask): boolean =>
  task.status === 'done' && marks.has(threadKeyOf({ agentId, taskId: task.id }));

/** The backend knows no archive: to archive a thread is to finish it, and to keep it off the board in this window. */
export function createThreadArchive({ taskNow, markDone }: ThreadArchiveDeps) {
  const marks = createCell<ArchiveMarks>(new Map(), { name: 'thread-archive' });
  const resets = createStaleGuard();
  return {
    archiveMarks: marks as CellView<ArchiveMarks>,
    async archive(thread: ThreadRef): Promise<void> {
      const key = threadKeyOf(thread);
      const task = taskNow(thread);
      if (!task || !canArchive(task) || marks.get().get(key) === 'archiving') return;
      const wasReset = resets.watch();
      marks.set(new Map(marks.get()).set(key, 'archiving'));
      try {
        await markDone(thread);
        if (!wasReset()) marks.set(new Map(marks.get()).set(key, 'archived'));
      } catch (error) {
        if (!wasReset()) marks.set(new Map([...marks.get()].filter(([marked]) => marked !== key)));
        throw error;
      }
    },
    reset() {
      resets.invalidate();
      marks.set(new Map());
    },
  };
}
