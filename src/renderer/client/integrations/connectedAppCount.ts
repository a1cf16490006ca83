import { createCell } from '../../../foundation/resources/cell.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { createPersistedSlice } from '../persistence/persistedSlice.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';

/** How many apps are connected, to show before the live count has come. */
export function createConnectedAppCountStore(registry: SliceRegistry) {
  const snapshots = createCell<number | null>(null, { name: 'connected-app-count' });
  const slice = createPersistedSlice({
    registry,
    slice: 'connected-apps',
    ofAnotherVersion: 'clear',
    parse(value) {
      const { connectedApps } = isUnknownRecord(value) ? value : {};
      return typeof connectedApps === 'number' && Number.isInteger(connectedApps) && connectedApps >= 0
        ? { connectedApps }
        : null;
    },
  });
  let live: number | null = null;
  return {
    snapshots,
    remember(connectedApps: number) {
      if (live === connectedApps) return;
      snapshots.set((live = connectedApps));
      slice.write({ connectedApps });
    },
    async restore(slot: string | null) {
      const stored = await slice.restore(slot);
      if (live !== null) slice.write({ connectedApps: live });
      else if (stored) snapshots.set(stored.connectedApps);
    },
    reset() {
      slice.reset();
      snapshots.set((live = null));
    },
    dispose: slice.dispose,
  };
}
