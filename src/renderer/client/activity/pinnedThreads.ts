import type { Clock } from '../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { createDebouncePolicy } from '../../../foundation/timing/debounce.ts';
import {
  agentId,
  choice,
  nonEmptyText,
  number,
  textUpTo,
} from '../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcArray, rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { createPersistedSlice } from '../persistence/persistedSlice.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import type { AgentTask } from './threadMarks.ts';

const LONGEST_NAME = 120;
const MOST_KEPT = 256;

const pinnedThread = rpcObject({
  agentId,
  id: nonEmptyText,
  name: textUpTo('thread name', LONGEST_NAME),
  status: choice('open', 'done'),
  pinnedAtMs: rpcOptional(number),
  unreadEntryId: rpcOptional(nonEmptyText),
});
export type PinnedThread = Checked<typeof pinnedThread>;

const stored = rpcObject({ pinned: rpcArray(pinnedThread) });

function parse(value: unknown) {
  const checked = stored.check(value, []);
  return checked.ok ? checked.value : null;
}

/** If a name that is too long were stored in full, the whole set would be lost at the next start. */
const recordOf = (
  agentId: string,
  { id, name, status, pinnedAtMs, unreadEntryId }: AgentTask,
): PinnedThread => ({
  agentId,
  id,
  name: name.slice(0, LONGEST_NAME),
  status,
  ...withoutAbsent({ pinnedAtMs, unreadEntryId: unreadEntryId || undefined }),
});

const inPinOrder = (a: PinnedThread, b: PinnedThread) =>
  (a.pinnedAtMs ?? 0) - (b.pinnedAtMs ?? 0) || a.id.localeCompare(b.id);

export interface PinnedThreadsStore {
  snapshots: CellView<readonly PinnedThread[]>;
  /** A Bot's remembered pins stand until its list is known. */
  note(agentId: string, tasks: readonly AgentTask[]): void;
  restore(slot: string | null): Promise<void>;
  reset(): void;
  dispose(): void;
}

/** The pinned threads of all Bots, kept across starts so that the sidebar has them without a connection. */
export function createPinnedThreadsStore({
  registry,
  clock,
}: {
  registry: SliceRegistry;
  clock: Clock;
}): PinnedThreadsStore {
  const rows = createCell<readonly PinnedThread[]>([], { name: 'pinned-threads' });
  const slice = createPersistedSlice({ registry, slice: 'pinned-threads', parse });
  const resets = createStaleGuard();
  const saveSoon = createDebouncePolicy({ name: 'pinned-threads-save', delayMs: 500, clock }).wrap(
    (wasReset: () => boolean) => {
      if (wasReset()) return;
      if (rows.get().length > MOST_KEPT) slice.clear();
      else slice.write({ pinned: [...rows.get()] });
    },
  );

  return {
    snapshots: rows,
    note(id, tasks) {
      const own = tasks
        .filter((task) => task.pinnedAtMs !== undefined && task.id !== '')
        .map((task) => recordOf(id, task));
      const next = [...rows.get().filter((row) => row.agentId !== id), ...own].sort(inPinOrder);
      if (JSON.stringify(next) === JSON.stringify(rows.get())) return;
      rows.set(next);
      saveSoon(resets.watch());
    },
    async restore(slot) {
      const wasReset = resets.watch();
      const restored = await slice.restore(slot);
      if (restored && !wasReset()) rows.set(restored.pinned);
    },
    reset() {
      resets.invalidate();
      slice.reset();
      rows.set([]);
    },
    dispose() {
      saveSoon.dispose();
      slice.dispose();
    },
  };
}
