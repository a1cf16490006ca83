import { isOneOf, isStringArray, isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import type { Money } from './prepaid.ts';

/** A purchase of which nobody knows yet whether it went through. */
export interface OpenPurchase {
  id: string;
  /** The account's own wallet or a team's. */
  wallet: string;
  amount: Money;
  /** Purchases of that amount that were over before. */
  knownIds: string[];
  startedAtMs: number;
  /** `charge`: the money may be gone already. `checkout`: the user may pay in the browser, or not. */
  kind: 'charge' | 'checkout';
}

const isMoney = (value: unknown): value is Money =>
  isUnknownRecord(value) && typeof value.currencyCode === 'string' && Number.isSafeInteger(value.unitMicros);

function parse(id: string, value: unknown): OpenPurchase | null {
  if (!isUnknownRecord(value)) return null;
  const { wallet, amount, knownIds, startedAtMs, kind } = value;
  return typeof wallet === 'string' &&
    isMoney(amount) &&
    isStringArray(knownIds) &&
    typeof startedAtMs === 'number' &&
    isOneOf(['charge', 'checkout'] as const, kind)
    ? { id, wallet, amount, knownIds: [...knownIds], startedAtMs, kind }
    : null;
}

/**
 * Noted before money is asked for, so that neither a restart nor another window pays a second time. Each purchase has an
 * entry of its own, under the account that it was begun for.
 */
export function createOpenPurchases(registry: SliceRegistry) {
  const slice = registry.register('open-purchases');
  /** Nobody is told of them again, should their entries outlive them. */
  const over = new Set<string>();
  const purchases = {
    async list(slot: string): Promise<OpenPurchase[]> {
      const ids = (await slice.listSubKeys(slot)).filter((id) => !over.has(id));
      const read = await Promise.all(
        ids.map(async (id) => {
          const entry = await slice.readSub(slot, id);
          return entry.kind === 'envelope' ? parse(id, entry.envelope.value) : null;
        }),
      );
      return read.filter((purchase) => purchase !== null).sort((a, b) => a.startedAtMs - b.startedAtMs);
    },
    put: (slot: string, { id, ...purchase }: OpenPurchase): Promise<void> =>
      slice.writeSub(slot, id, purchase),
    async remove(slot: string, id: string): Promise<void> {
      over.add(id);
      await slice.removeSub(slot, id);
    },
    /**
     * Notes that the user has been told of this row of the history, so that no open checkout is matched to it, even
     * after a restart.
     */
    async noteTold(slot: string, rowId: string): Promise<void> {
      for (const purchase of await purchases.list(slot))
        if (purchase.kind === 'checkout' && !over.has(purchase.id))
          await purchases.put(slot, { ...purchase, knownIds: [...purchase.knownIds, rowId] });
    },
  };
  return purchases;
}
export type OpenPurchases = ReturnType<typeof createOpenPurchases>;
