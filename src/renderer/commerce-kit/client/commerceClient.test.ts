import { expect, onTestFinished, test, vi } from 'vitest';
import type { CheckoutMachine, CheckoutSnapshot } from './checkoutHandle.ts';
import type { CheckoutPath } from './checkoutPath.ts';
import { createCommerceClient } from './commerceClient.ts';
import { createPrepaidOnlyCommerceEdge } from './prepaidOnlyEdge.ts';
import type { SubscriptionRow } from './subscriptionRows.ts';

const plan = { skuId: 'pro', pricingId: 'monthly', quantity: 1 };
const row = (changes: Partial<SubscriptionRow> = {}): SubscriptionRow => ({
  subscriptionId: 'sub-1',
  status: 'ACTIVE',
  items: [plan],
  components: [],
  catalogVersion: '1',
  billingPlatform: 'STRIPE',
  startsAt: 1,
  ...changes,
});

async function openClient() {
  let answer = [row()];
  const client = createCommerceClient({
    edge: {
      ...createPrepaidOnlyCommerceEdge(),
      getSubscriptions: async () => answer,
      cancelSubscription: async () => ({ kind: 'cancelled', effectiveAt: 500 }),
      reinstateSubscription: async () => ({ kind: 'reinstated', renewsAt: 900 }),
    },
  });
  const subscriptions = client.observeSubscriptions();
  const stop = subscriptions.subscribe(() => {});
  onTestFinished(() => {
    stop();
    client.dispose();
  });
  await subscriptions.refresh();
  return {
    client,
    shown: () => subscriptions.getSnapshot().data,
    async serviceAnswers(...rows: SubscriptionRow[]) {
      answer = rows;
      await subscriptions.refresh();
    },
  };
}

test('cancelling or reinstating a plan shows at once, and the service’s state once that has caught up', async () => {
  const { client, shown, serviceAnswers } = await openClient();
  await client.cancelSubscription({ subscriptionId: 'sub-1' });
  await serviceAnswers(row());
  expect(shown()).toMatchObject([{ status: 'EXPIRING', expiresAt: 500 }]);

  await client.reinstateSubscription({ subscriptionId: 'sub-1' });
  await serviceAnswers(row({ status: 'EXPIRING', expiresAt: 500 }));
  expect(shown()).toMatchObject([{ status: 'ACTIVE', nextRecurringAt: 900 }]);
  await serviceAnswers(row());
  await serviceAnswers(row({ status: 'EXPIRING', expiresAt: 700 }));
  expect(shown()).toMatchObject([{ status: 'EXPIRING', expiresAt: 700 }]);
});

test('a plan that the user already has can be bought again only for a team, and only once', async () => {
  const { client } = await openClient();
  const path: CheckoutPath = {
    mint: async () => ({ cartId: 'cart', expiresAt: 1, total: { currencyCode: 'USD', unitMicros: 1 } }),
    settle: async () => ({ status: 'SUCCEEDED', purchaseId: 'p' }),
    resume: async () => ({ status: 'SUCCEEDED', purchaseId: 'p' }),
  };
  const { signal } = new AbortController();
  const own = client.refuseHeldPlans(path, { selections: [plan] });
  await expect(own.mint(false, signal)).rejects.toMatchObject({ code: 'ALREADY_SUBSCRIBED' });

  const ofTeam = () => client.refuseHeldPlans(path, { selections: [plan], teamId: '7' });
  const charge = {
    cartId: 'cart',
    payment: { kind: 'charge', paymentMethodId: 'card' } as const,
    idempotencyKey: 'key',
  };
  const first = ofTeam();
  await first.settle(charge);
  await expect(first.settle(charge)).resolves.toMatchObject({ status: 'SUCCEEDED' });
  await expect(ofTeam().settle(charge)).rejects.toMatchObject({ code: 'ALREADY_SUBSCRIBED' });
});

test('only one checkout can pay at a time, and closing it doesn’t stop a pending payment', async () => {
  const { client } = await openClient();
  const open = () => {
    let snapshot: CheckoutSnapshot = { status: 'submitting', paymentPending: true };
    const listeners = new Set<() => void>();
    const dispose = vi.fn();
    let claim = () => false;
    const handle = client.startCheckout(
      (claimPayment): CheckoutMachine => {
        claim = claimPayment;
        return {
          getSnapshot: () => snapshot,
          subscribe: (listener) => {
            listeners.add(listener);
            return () => listeners.delete(listener);
          },
          send() {},
          estimateTaxAt: async () => undefined,
          dispose,
        };
      },
      { claimsPayment: true },
    );
    return {
      handle,
      dispose,
      claim: () => claim(),
      settle() {
        snapshot = { status: 'succeeded', paymentPending: false };
        for (const listener of [...listeners]) listener();
      },
    };
  };
  const [first, second] = [open(), open()];
  expect([first.claim(), second.claim()]).toEqual([true, false]);
  first.handle.dispose();
  expect(first.dispose).not.toHaveBeenCalled();
  expect(second.claim()).toBe(false);
  first.settle();
  expect(first.dispose).toHaveBeenCalledOnce();
  expect(second.claim()).toBe(true);
});
