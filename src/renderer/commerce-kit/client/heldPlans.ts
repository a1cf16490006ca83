import { CommerceBusinessError } from '../businessError.ts';
import type { CheckoutPath } from './checkoutPath.ts';
import type { PlanSelection, SubscriptionRow } from './subscriptionRows.ts';

interface Purchase {
  selections: readonly PlanSelection[];
  teamId?: string;
}

/** Keeps people from buying a plan twice, also before their subscriptions show the first purchase. */
export function createHeldPlans(cachedRows: () => readonly SubscriptionRow[]) {
  const bought = new Set<string>();
  const keysOf = ({ selections, teamId = '' }: Purchase) =>
    selections.map(({ skuId }) => `${teamId}:${skuId}`);

  const refuseHeld = (purchase: Purchase) => {
    const isWanted = ({ skuId }: PlanSelection) => purchase.selections.some((one) => one.skuId === skuId);
    const isSubscribed =
      purchase.teamId === undefined &&
      cachedRows().some(
        ({ status, billingPlatform, items }) =>
          status !== 'TERMINATED' && billingPlatform !== 'STRIPE_LEGACY' && items.some(isWanted),
      );
    if (isSubscribed || keysOf(purchase).some((key) => bought.has(key)))
      throw new CommerceBusinessError('ALREADY_SUBSCRIBED', 'the buyer already holds this plan', {
        retriable: false,
      });
  };

  return {
    /** The same path, which refuses what is held already. A charge that is only tried again goes through. */
    guard(path: CheckoutPath, purchase: Purchase): CheckoutPath {
      const charged = new Set<string>();
      const note = <Answer extends { status: string }>(answer: Answer): Answer => {
        if (answer.status === 'SUCCEEDED') for (const key of keysOf(purchase)) bought.add(key);
        return answer;
      };
      return {
        async mint(isFresh, signal) {
          refuseHeld(purchase);
          return path.mint(isFresh, signal);
        },
        async settle(request) {
          if (!charged.has(request.idempotencyKey)) refuseHeld(purchase);
          charged.add(request.idempotencyKey);
          return note(await path.settle(request));
        },
        resume: async (request) => note(await path.resume(request)),
      };
    },
  };
}
