import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { isStringArray, isUnknownRecord } from '../../../foundation/validate/records.ts';
import { createPersistedSlice } from '../persistence/persistedSlice.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';

/** Lets the app act on an entry once only, also across restarts. */
export interface EntryClaimLedger {
  /** Null until the account's claims have been restored. */
  snapshots: CellView<readonly string[] | null>;
  /** True for the first claim of an entry. While the earlier ones aren't known, every claim is refused. */
  claim(entry: { agentId: string; entryId: string }): boolean;
  restore(accountSlot: string | null): Promise<void>;
  reset(): void;
  dispose(): void;
}

const MOST_KEYS = 200;

const parse = (value: unknown): { keys: readonly string[] } | null =>
  isUnknownRecord(value) && isStringArray(value.keys) ? { keys: value.keys } : null;

export function createEntryClaimLedger(registry: SliceRegistry): EntryClaimLedger {
  const snapshots = createCell<readonly string[] | null>(null, { name: 'entry-claims' });
  const slice = createPersistedSlice({ registry, slice: 'entry-claims', parse });
  const restores = createStaleGuard();
  const forget = () => {
    restores.invalidate();
    snapshots.set(null);
  };

  return {
    snapshots,
    claim({ agentId, entryId }) {
      const [claimed, key] = [snapshots.get(), `${agentId}/${entryId}`];
      if (claimed === null || claimed.includes(key)) return false;
      const keys = [...claimed, key].slice(-MOST_KEYS);
      snapshots.set(keys);
      slice.write({ keys });
      return true;
    },
    async restore(accountSlot) {
      const isStale = restores.watch();
      const stored = await slice.restore(accountSlot);
      if (accountSlot !== null && !isStale()) snapshots.set(stored?.keys ?? []);
    },
    reset() {
      forget();
      slice.reset();
    },
    dispose() {
      forget();
      slice.dispose();
    },
  };
}
