import type { Money, PrepaidWallet, WalletHistoryItem } from './prepaid.ts';

export interface PurchaseQuery {
  amount: Money;
  /** Rows that were there before. */
  knownIds: readonly string[];
  /** Rows that belong to other purchases. */
  claimedIds?: ReadonlySet<string>;
  createdAfter?: number;
}

export type PurchaseMatch = { kind: 'succeeded' | 'failed'; id: string } | { kind: 'pending'; id?: string };

const purchasesIn = (
  { history }: Pick<PrepaidWallet, 'history'>,
  { unitMicros }: Money,
): WalletHistoryItem[] =>
  history.filter(({ kind, amount }) => kind === 'purchase' && amount.unitMicros === unitMicros);

/** A purchase that is still pending counts as new: the service goes on with it instead of beginning another. */
export const settledPurchaseIds = (wallet: Pick<PrepaidWallet, 'history'>, amount: Money): string[] =>
  purchasesIn(wallet, amount)
    .filter(({ status }) => status !== 'pending')
    .map(({ id }) => id);

/** Finds in the history what became of a purchase whose answer never came. */
export function matchTopUpPurchase(
  wallet: Pick<PrepaidWallet, 'history'>,
  { amount, knownIds, claimedIds, createdAfter }: PurchaseQuery,
): PurchaseMatch {
  const candidates = purchasesIn(wallet, amount).filter(
    ({ id, createdAt }) =>
      !knownIds.includes(id) &&
      !claimedIds?.has(id) &&
      !(createdAfter !== undefined && createdAt > 0 && createdAt < createdAfter),
  );
  const find = (wanted: WalletHistoryItem['status']) => candidates.find(({ status }) => status === wanted);
  const succeeded = find('succeeded');
  if (succeeded) return { kind: 'succeeded', id: succeeded.id };
  const pending = find('pending');
  const failed = find('failed');
  if (failed && !pending) return { kind: 'failed', id: failed.id };
  return pending ? { kind: 'pending', id: pending.id } : { kind: 'pending' };
}
