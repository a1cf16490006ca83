import { isStringArray, isUnknownRecord } from '../../../foundation/validate/records.ts';
import { createPersistedSlice } from '../persistence/persistedSlice.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';

const MOST_OF_A_BOT = 10;

type CheckoutIds = Readonly<Record<string, readonly string[]>>;

const parse = (value: unknown): CheckoutIds | null =>
  isUnknownRecord(value) && Object.values(value).every(isStringArray) ? (value as CheckoutIds) : null;

/**
 * The checkouts that were begun here, by Bot. A cart's lines don't name the one that holds them, so without this nobody
 * could free them after a restart.
 */
export function createStartedCheckouts(registry: SliceRegistry) {
  const slice = createPersistedSlice({ registry, slice: 'cart-checkouts', parse });
  let known: CheckoutIds = {};
  const idsOf = (agentId: string): readonly string[] => known[agentId] ?? [];
  const put = (agentId: string, ids: readonly string[]) => {
    known = { ...known, [agentId]: ids.slice(-MOST_OF_A_BOT) };
    slice.write(known);
  };
  return {
    idsOf,
    note: (agentId: string, id: string) => put(agentId, [...idsOf(agentId), id]),
    forget: (agentId: string, ids: readonly string[]) =>
      put(
        agentId,
        idsOf(agentId).filter((id) => !ids.includes(id)),
      ),
    async restore(accountSlot: string | null) {
      const stored = await slice.restore(accountSlot);
      known = { ...stored, ...known };
    },
    reset() {
      known = {};
      slice.reset();
    },
    dispose: slice.dispose,
  };
}
