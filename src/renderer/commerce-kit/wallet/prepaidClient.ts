import type { PrepaidClient, PrepaidEdge, PrepaidWallet } from '../../client/credits/prepaid.ts';
import { CommerceBusinessError } from '../businessError.ts';
import { isSameOrNone } from '../money.ts';
import { autoTopUpRulesEqual, walletWithAutoTopUpRule } from './autoTopUp.ts';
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

  /** Perhaps only the answer was lost, so the service is asked what the setting is now. */
  const unlessStored = async <T>(setting: Promise<T>, find: (wallet: PrepaidWallet) => T | undefined) => {
    try {
      return await setting;
    } catch (error) {
      await client.invalidateWallet();
      const stored = await client.fetchWallet().then(find, () => undefined);
      if (stored === undefined) throw error;
      return stored;
    }
  };

  const client: PrepaidClient = {
    paymentMethods: edge.paymentMethods,
    peekWallet: () => queries.getQueryData<PrepaidWallet>(queryKey),
    observeWallet: () => createReadObserver<PrepaidWallet>(queries, read),
    fetchWallet: () => queries.fetchQuery(read),
    async invalidateWallet({ withSettings = false } = {}) {
      if (withSettings) edge.expireSettings?.();
      changes++;
      await queries.invalidateQueries({ queryKey }, { cancelRefetch: false });
    },
    // The charge first: a service may follow a saved rule at once, and would charge a second time.
    async submit({ amount, rule, paymentMethodId }) {
      if (!amount)
        return rule === undefined
          ? { kind: 'nothing' }
          : { kind: 'rule-saved', rule: await client.setAutoTopUpRule(rule) };
      const outcome = await edge.topUp({ amount, paymentMethodId });
      if (rule === undefined || outcome.kind !== 'succeeded') return { kind: 'top-up', outcome };
      // Money has moved: a rule that fails now is only missing from the answer.
      const saved = await client.setAutoTopUpRule(rule).catch(() => undefined);
      return { kind: 'top-up', ...(saved !== undefined && { rule: saved }), outcome };
    },
    async startInlineTopUp(amount, { returnUrl }) {
      if (!edge.startInlineTopUp)
        throw new CommerceBusinessError('UNIMPLEMENTED', 'This wallet has no checkout page', {
          retriable: false,
        });
      return edge.startInlineTopUp({ amount, returnUrl });
    },
    async setAutoTopUpRule(rule) {
      const saved = await unlessStored(edge.setAutoTopUpRule(rule), ({ autoTopUp, autoTopUpUnknown }) =>
        !autoTopUpUnknown && autoTopUpRulesEqual(autoTopUp, rule) ? rule : undefined,
      );
      patchWallet((wallet) => walletWithAutoTopUpRule(wallet, saved));
      return saved;
    },
    async setMonthlySpendLimit(limit) {
      const saved = await unlessStored(
        edge.setMonthlySpendLimit(limit),
        ({ monthlySpendLimit, autoTopUpUnknown }) =>
          !autoTopUpUnknown && isSameOrNone(monthlySpendLimit, limit) ? limit : undefined,
      );
      patchWallet((wallet) => ({ ...wallet, monthlySpendLimit: saved }));
      return saved;
    },
    dispose: () => closeReadClient(queries),
  };
  return client;
}
