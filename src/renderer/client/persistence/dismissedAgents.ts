import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { isStringArray, isUnknownRecord } from '../../../foundation/validate/records.ts';
import { createPersistedSlice } from './persistedSlice.ts';
import type { SliceRegistry } from './sliceRegistry.ts';

const MOST_IDS = 200;

/** Bots that the user has waved away. */
export interface DismissedAgentsStore {
  /** Null before the first restore. */
  snapshots: CellView<readonly string[] | null>;
  dismiss(agentId: string): void;
  restore(slot: string | null): Promise<void>;
  reset(): void;
  dispose(): void;
}

export function createDismissedAgentsStore(registry: SliceRegistry): DismissedAgentsStore {
  const ids = createCell<readonly string[] | null>(null, { name: 'dismissed-agents' });
  const slice = createPersistedSlice({ registry, slice: 'dismissed-agents', parse: parseIds });
  const restores = createStaleGuard();
  let isDisposed = false;

  return {
    snapshots: ids,
    dismiss(agentId) {
      const known = ids.get();
      if (isDisposed || known === null || known.includes(agentId)) return;
      const agentIds = [...known, agentId].slice(-MOST_IDS);
      ids.set(agentIds);
      slice.write({ agentIds });
    },
    async restore(slot) {
      const isStale = restores.watch();
      const restored = await slice.restore(slot);
      if (isStale() || isDisposed) return;
      ids.set(slot === null ? (ids.get() ?? []) : (restored?.agentIds ?? []));
    },
    reset() {
      slice.reset();
      ids.set(null);
      restores.invalidate();
    },
    dispose() {
      isDisposed = true;
      slice.dispose();
    },
  };
}

const parseIds = (value: unknown): { agentIds: readonly string[] } | null =>
  isUnknownRecord(value) && isStringArray(value.agentIds) ? { agentIds: value.agentIds } : null;
