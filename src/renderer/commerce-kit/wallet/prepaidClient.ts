import type { PrepaidClient, PrepaidEdge, PrepaidWallet } from '../../client/payments/prepaid.ts';
import { CommerceBusinessError } from '../businessError.ts';
import { walletWithAutoTopUpRule } from './autoTopUp.ts';
import { closeReadClient, createReadClient } from './readClient.ts';
import { createReadObserver } from './readObserver.ts';

const WALLET_STALE_MS = 30_000;
const getPrepaidWalletQueryKey = () => ['prepaid-wallet'];

/** The wallet of one account, as the billing screens read and change it. */
export function createPrepaidClient({ edge }: { edge: PrepaidEdge }): PrepaidClient {
  const queries = createReadClient({ staleMs: WALLET_STALE_MS });
  queries.mount();
  const queryKey = getPrepaidWalletQueryKey();
  let changes = 0;
  const readWallet = async () => {
    let seen: number;
    let wallet: PrepaidWallet;
    // What was read while something changed may show how it was before.
    do {
      seen = changes;
      wallet = await edge.getWallet();
    } while (seen !== changes);
    return wallet;
  };
  const read = { queryKey, queryFn: readWallet };
  const patchWallet = (patch: (wallet: PrepaidWallet) => PrepaidWallet) => {
    changes++;
    queries.setQueryData<PrepaidWallet>(queryKey, (wallet) => wallet && patch(wallet));
  };

  /** What a setting that failed is now, only the service knows. */
  const orReadAgain = async <T>(setting: Promise<T>): Promise<T> => {
    try {
      return await setting;
    } catch (error) {
      void client.invalidateWallet();
      throw error;
    }
  };

  const client: PrepaidClient = {
    paymentMethods: edge.paymentMethods,
    peekWallet: () => queries.getQueryData<PrepaidWallet>(queryKey),
    observeWallet: () => createReadObserver<PrepaidWallet>(queries, read),
    fetchWallet: () => queries.fetchQuery(read),
    async invalidateWallet() {
      changes++;
      await queries.invalidateQueries({ queryKey }, { cancelRefetch: false });
    },
    // The rule first: a declined charge then leaves a saved rule, never a charge without its rule.
    async submit({ amount, rule, paymentMethodId }) {
      const saved = rule === undefined ? undefined : await client.setAutoTopUpRule(rule);
      if (amount) {
        const outcome = await edge.topUp({ amount, paymentMethodId });
        return { kind: 'top-up', ...(saved !== undefined && { rule: saved }), outcome };
      }
      return saved === undefined ? { kind: 'nothing' } : { kind: 'rule-saved', rule: saved };
    },
    async startInlineTopUp(amount, { returnUrl }) {
      if (!edge.startInlineTopUp)
        throw new CommerceBusinessError('UNIMPLEMENTED', 'This wallet has no checkout page', {
          retriable: false,
        });
      return edge.startInlineTopUp({ amount, returnUrl });
    },
    async setAutoTopUpRule(rule) {
      const saved = await orReadAgain(edge.setAutoTopUpRule(rule));
      patchWallet((wallet) => walletWithAutoTopUpRule(wallet, saved));
      return saved;
    },
    async setMonthlySpendLimit(limit) {
      const saved = await orReadAgain(edge.setMonthlySpendLimit(limit));
      patchWallet((wallet) => ({ ...wallet, monthlySpendLimit: saved }));
      return saved;
    },
    dispose: () => closeReadClient(queries),
  };
  return client;
}
