import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { createPersistedSlice } from '../persistence/persistedSlice.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';

/** Place of a card that asks to turn notifications on. */
export interface NotificationsCardInput {
  agentId: string;
  entryId: string;
}

export type NotificationsCardLatch = { kind: 'open' } | { kind: 'held'; cardKey: string };

/** Remembers the first such card that the account's user has put away. */
export interface NotificationsCardLatchStore {
  snapshots: CellView<NotificationsCardLatch>;
  hold(input: NotificationsCardInput): void;
  restore(slot: string | null): Promise<void>;
  reset(): void;
  dispose(): void;
}

const OPEN: NotificationsCardLatch = { kind: 'open' };

export const cardKeyOf = ({ agentId, entryId }: NotificationsCardInput): string =>
  JSON.stringify([agentId, entryId]);

export function createNotificationsEnableCardLatch(registry: SliceRegistry): NotificationsCardLatchStore {
  const latch = createCell<NotificationsCardLatch>(OPEN, { name: 'notifications-card' });
  const slice = createPersistedSlice({ registry, slice: 'notifications-card', parse: parseHeld });
  const restores = createStaleGuard();
  let persistSlot: string | null = null;
  let isDisposed = false;

  return {
    snapshots: latch,
    hold(input) {
      if (isDisposed || latch.get().kind === 'held' || persistSlot === null) return;
      const cardKey = cardKeyOf(input);
      // A read that is under way knows nothing of this, and would bring the card back.
      restores.invalidate();
      latch.set({ kind: 'held', cardKey });
      slice.write({ cardKey });
    },
    async restore(slot) {
      persistSlot = slot;
      const isStale = restores.supersede();
      const held = await slice.restore(slot);
      if (slot !== null && !isStale() && !isDisposed) latch.set(held ? { kind: 'held', ...held } : OPEN);
    },
    reset() {
      restores.invalidate();
      slice.reset();
      persistSlot = null;
      latch.set(OPEN);
    },
    dispose() {
      isDisposed = true;
      slice.dispose();
    },
  };
}

const parseHeld = (value: unknown): { cardKey: string } | null =>
  isUnknownRecord(value) && typeof value.cardKey === 'string' ? { cardKey: value.cardKey } : null;
