import type { Routine } from '../../../contracts/coordinator/routine.ts';
import { type Cell, type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';

/** A routine that is in neither of these isn't known yet. */
export interface RoutinePresence {
  names: ReadonlyMap<string, string>;
  deleted: ReadonlySet<string>;
}

interface Entry {
  cell: Cell<RoutinePresence>;
  asked: Set<string>;
  isReading: boolean;
  isDue: boolean;
}

const unknown: RoutinePresence = { names: new Map(), deleted: new Set() };

/**
 * Whether the routines that conversations name still exist. One counts as deleted only by a read that began after it
 * was asked about: the line that announces a new routine can arrive ahead of the list that has it.
 */
export function createRoutinePresence(read: (agentId: string) => Promise<Routine[]>) {
  const entries = new Map<string, Entry>();
  const resets = createStaleGuard();
  function entryOf(agentId: string): Entry {
    const entry = entries.get(agentId) ?? {
      cell: createCell(unknown, { name: `automations.deleted.${agentId}` }),
      asked: new Set(),
      isReading: false,
      isDue: false,
    };
    entries.set(agentId, entry);
    return entry;
  }
  async function check(agentId: string): Promise<void> {
    const entry = entryOf(agentId);
    entry.isDue = entry.asked.size > 0;
    if (entry.isReading) return;
    entry.isReading = true;
    while (entry.isDue) {
      entry.isDue = false;
      const wasReset = resets.watch();
      const asked = new Set(entry.asked);
      // Without an answer the routines stay as they are shown, until the next change or reconnect.
      const list = await read(agentId).catch(() => null);
      if (!list || wasReset()) continue;
      const names = new Map(list.map(({ id, name }) => [id, name]));
      entry.cell.set({ names, deleted: asked.difference(names) });
    }
    entry.isReading = false;
  }

  return {
    presenceOf: (agentId: string): CellView<RoutinePresence> => entryOf(agentId).cell,
    verifyAbsent(agentId: string, automationIds: readonly string[]): void {
      const { asked, cell } = entryOf(agentId);
      const news = automationIds.filter((id) => !asked.has(id));
      for (const id of news) asked.add(id);
      if (news.some((id) => !cell.get().names.has(id))) void check(agentId);
    },
    noteChanged(agentId: string): void {
      if (entries.has(agentId)) void check(agentId);
    },
    noteReconnect: () => entries.forEach((_, agentId) => void check(agentId)),
    reset(): void {
      resets.invalidate();
      for (const entry of entries.values()) {
        entry.isDue = false;
        entry.asked.clear();
        entry.cell.set(unknown);
      }
    },
  };
}
