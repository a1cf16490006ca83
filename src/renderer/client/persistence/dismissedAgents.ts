import { withMember } from '../../../foundation/withMember.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { isStringArray, isUnknownRecord } from '../../../foundation/validate/records.ts';
import { createSharedValue } from './sharedValue.ts';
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
  const { change, ...ids } = createSharedValue<readonly string[] | null>({
    registry,
    slice: 'dismissed-agents',
    initial: null,
    empty: [],
    parse: (stored) =>
      isUnknownRecord(stored) && isStringArray(stored.agentIds) ? stored.agentIds : undefined,
    toStored: (agentIds) => ({ agentIds }),
  });
  return {
    ...ids,
    dismiss: (agentId) => change((known) => known && withMember(known, agentId, true).slice(-MOST_IDS)),
  };
}
