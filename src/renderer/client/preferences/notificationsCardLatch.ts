import type { CellView } from '../../../foundation/resources/cell.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { createSharedValue } from '../persistence/sharedValue.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';

/** Names a card that asks to turn notifications on. */
export interface NotificationsCardInput {
  agentId: string;
  entryId: string;
}

export type NotificationsCardLatch = { kind: 'open' } | { kind: 'held'; cardKey: string };

/** Remembers the newest such card that the account's user has put away. */
export interface NotificationsCardLatchStore {
  snapshots: CellView<NotificationsCardLatch>;
  hold(input: NotificationsCardInput): void;
  restore(slot: string | null): Promise<void>;
  reset(): void;
  dispose(): void;
}

export const cardKeyOf = ({ agentId, entryId }: NotificationsCardInput): string =>
  JSON.stringify([agentId, entryId]);

export function createNotificationsEnableCardLatch(registry: SliceRegistry): NotificationsCardLatchStore {
  const { change, ...latch } = createSharedValue<NotificationsCardLatch>({
    registry,
    slice: 'notifications-card',
    initial: { kind: 'open' },
    parse: (stored) =>
      isUnknownRecord(stored) && typeof stored.cardKey === 'string'
        ? { kind: 'held', cardKey: stored.cardKey }
        : undefined,
    toStored: (held) => (held.kind === 'held' ? { cardKey: held.cardKey } : null),
  });
  return {
    ...latch,
    hold: (input) => change(() => ({ kind: 'held', cardKey: cardKeyOf(input) })),
  };
}
