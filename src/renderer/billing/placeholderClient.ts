import type { PrepaidClient, PrepaidWallet, ReadObserver, ReadSnapshot } from '../client/credits/prepaid.ts';
import type { UnifiedBilling } from '../client/credits/unifiedBilling.ts';

const snapshotOf = (status: 'loading' | 'error'): ReadSnapshot<PrepaidWallet> => ({
  status,
  data: undefined,
  error: undefined,
  isRevalidating: status === 'loading',
});
const [loading, failed] = [snapshotOf('loading'), snapshotOf('error')];
const never = () => new Promise<never>(() => {});

/** Stands in while the way to the wallet is opened, so that the dialog is there at once. Nothing can be bought with it. */
export function createPlaceholderClient({
  prepaidClient,
  openPrepaidClient,
}: Pick<UnifiedBilling, 'prepaidClient' | 'openPrepaidClient'>): PrepaidClient {
  const observer: ReadObserver<PrepaidWallet> = {
    subscribe: prepaidClient.subscribe,
    getSnapshot() {
      const { status } = prepaidClient.get();
      return status === 'failed' || status === 'refused' ? failed : loading;
    },
    async refresh() {
      await openPrepaidClient({ refusalNotice: 'silent' });
    },
    dispose() {},
  };
  return {
    peekWallet: () => undefined,
    observeWallet: () => observer,
    fetchWallet: never,
    invalidateWallet: never,
    submit: never,
    startInlineTopUp: never,
    setAutoTopUpRule: never,
    setMonthlySpendLimit: never,
    dispose() {},
  };
}
