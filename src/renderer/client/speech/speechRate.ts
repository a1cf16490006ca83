import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { createPersistedSlice } from '../persistence/persistedSlice.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';

/** How fast answers are read aloud, beside the Bot's own speed. */
export interface SpeechRate {
  snapshots: CellView<number>;
  set(rate: number): void;
  restore(slot: string | null): Promise<void>;
  reset(): void;
  dispose(): void;
}

const NORMAL = 1;

export function createSpeechRate(registry: SliceRegistry): SpeechRate {
  const cell = createCell(NORMAL, { name: 'speech-rate' });
  const slice = createPersistedSlice({ registry, slice: 'speech-rate', parse: parseRate });
  const restores = createStaleGuard();
  return {
    snapshots: cell,
    set(rate) {
      if (cell.get() === rate) return;
      // A read that is under way knows nothing of this.
      restores.invalidate();
      cell.set(rate);
      slice.write({ rate });
    },
    async restore(slot) {
      const isStale = restores.supersede();
      const stored = await slice.restore(slot);
      if (stored && !isStale()) cell.set(stored.rate);
    },
    reset() {
      restores.invalidate();
      slice.reset();
      cell.set(NORMAL);
    },
    dispose() {
      restores.invalidate();
      slice.dispose();
    },
  };
}

function parseRate(value: unknown): { rate: number } | null {
  const { rate } = isUnknownRecord(value) ? value : {};
  return typeof rate === 'number' && rate >= 0.25 && rate <= 4 ? { rate } : null;
}
