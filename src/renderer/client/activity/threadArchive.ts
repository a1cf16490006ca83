import { createCell } from '../../../foundation/resources/cell.ts';
import { deriveCell } from '../../../foundation/resources/deriveCell.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { isStringArray } from '../../../foundation/validate/records.ts';
import { withMember } from '../../../foundation/withMember.ts';
import { createSharedValue } from '../persistence/sharedValue.ts';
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
  const archived = createSharedValue<readonly string[]>({
    registry,
    slice: 'archived-threads',
    initial: [],
    parse: (stored) => (isStringArray(stored) ? stored : undefined),
  });
  const archiving = createCell<readonly string[]>([], { name: 'threads-archiving' });
  const marks = deriveCell(
    [archived.snapshots, archiving],
    (): ArchiveMarks =>
      new Map([
        ...archived.snapshots.get().map((key) => [key, 'archived'] as const),
        ...archiving.get().map((key) => [key, 'archiving'] as const),
      ]),
    { name: 'thread-archive' },
  );
  const resets = createStaleGuard();
  /** Threads that were open when last listed. */
  const open = new Set<string>();
  const setArchived = (key: string, isArchivedNow: boolean) =>
    archived.change((keys) => withMember(keys, key, isArchivedNow).slice(-MOST_KEPT));

  return {
    archiveMarks: marks.snapshots,
    async archive(thread: ThreadRef): Promise<void> {
      const key = threadKeyOf(thread);
      const task = taskNow(thread);
      if (!task || !canArchive(task) || archiving.get().includes(key)) return;
      const wasReset = resets.watch();
      archiving.update((keys) => withMember(keys, key, true));
      try {
        await markDone(thread);
        if (!wasReset()) setArchived(key, true);
      } finally {
        if (!wasReset()) archiving.update((keys) => withMember(keys, key, false));
      }
    },
    /**
     * A thread that opens again has left the archive, and stays on the board when it is finished once more. One that
     * another window has archived may be listed as open for a moment still.
     */
    noteListed(agentId: string, tasks: readonly AgentTask[]): void {
      for (const { id: taskId, status } of tasks) {
        const key = threadKeyOf({ agentId, taskId });
        if (status !== 'open') open.delete(key);
        else if (!open.has(key)) {
          open.add(key);
          setArchived(key, false);
        }
      }
    },
    restore: archived.restore,
    reset() {
      resets.invalidate();
      archived.reset();
      archiving.set([]);
      open.clear();
    },
    dispose() {
      archived.dispose();
      marks.dispose();
    },
  };
}
