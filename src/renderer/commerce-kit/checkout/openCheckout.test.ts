import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { type Clock, realClock } from '../../../foundation/clock.ts';
import { TEST_STORE, testTokenOf } from '../../../foundation/model/payments/testCards.ts';
import { type LocalCloud, startLocalCloud } from '../../../local-cloud/startLocalCloud.ts';
import { createCommerceClient } from '../client/commerceClient.ts';
import { createQuavCommerceEdge } from '../wallet/serviceEdge.ts';
import type { Attempt } from './attempt.ts';
import type { CheckoutInput } from './checkoutState.ts';
import { openCheckout, type PlanPurchase } from './openCheckout.ts';

const PARTNER = 'https://billing.example.test';
const billingAddress = { regionCode: 'GB', postalCode: 'SA70 7BP', addressLines: ['14 Castle Lane'] };
const market = { product: 'bots', country: 'GB', platform: 'STRIPE' };

/** Banks and buyers take seconds, so time runs a hundred times faster here. */
const startedAt = Date.now();
const clock: Clock = {
  ...realClock,
  now: () => startedAt + (Date.now() - startedAt) * 100,
  schedule: (delayMs, run, options) => realClock.schedule(delayMs / 100, run, options),
};

let cloud: LocalCloud;
beforeAll(async () => {
  cloud = await startLocalCloud({ clock });
});
afterAll(() => cloud.stop());
beforeEach(() => {
  const { fetch } = globalThis;
  vi.spyOn(globalThis, 'fetch').mockImplementation((input, init) => {
    const url = input instanceof Request ? input.url : input.toString();
    return fetch(url.replace(PARTNER, cloud.addresses.backend), init);
  });
});

async function openShop(visitor: string) {
  const edge = createQuavCommerceEdge({ baseUrl: PARTNER, getBearer: async () => `gallery-${visitor}` });
  const client = createCommerceClient({ edge, market });
  onTestFinished(client.dispose);
  const { sessionToken } = await edge.createCheckoutSession({
    paywall: { productLine: 'bots' },
    country: 'GB',
    platforms: [],
  });
  const buy = (skuId: string, changes: Partial<PlanPurchase> = {}) => {
    const checkout = openCheckout(client, {
      selections: [{ skuId, pricingId: 'monthly', quantity: 1 }],
      platform: 'STRIPE',
      getSessionToken: async () => sessionToken,
      handleAction: async () => 'done',
      buyInApp: async () => testTokenOf(TEST_STORE),
      clock,
      ...changes,
    });
    onTestFinished(checkout.dispose);
    // Some statuses last only a moment, so all are recorded.
    const passed: string[] = [];
    checkout.subscribe(() => void passed.push(checkout.getSnapshot().status));
    checkout.send({ type: 'bill', billingAddress });
    checkout.send({ type: 'start' });
    const reach = (status: string) => vi.waitFor(() => expect(passed).toContain(status));
    return { checkout, reach };
  };
  const keysOfCharges = async () =>
    (await cloud.control.calls({ call: 'Purchase' }))
      .filter(({ account }) => account?.startsWith(`${visitor}@`))
      .map(({ body }) => (body as { idempotencyKey: string }).idempotencyKey);
  const plans = async () => (await edge.getSubscriptions()).map(({ items }) => items[0]!.skuId);
  return { edge, buy, keysOfCharges, plans };
}

const newMethod = (kind: Parameters<typeof testTokenOf>[0]): CheckoutInput => ({
  type: 'confirm',
  payment: { kind: 'charge', paymentMethodId: testTokenOf(kind), isNew: true },
});

test.each<[visitor: string, platform: string, press: () => CheckoutInput]>([
  ['plain', 'STRIPE', () => newMethod('good')],
  ['lost', 'STRIPE', () => newMethod('lost-answer')],
  ['slow', 'STRIPE', () => newMethod('slow-bank')],
  ['asked', 'STRIPE', () => newMethod('asks-owner')],
  ['askedlater', 'STRIPE', () => newMethod('asks-each-time')],
  ['zell', 'ZELL_MONEY', () => newMethod('approves')],
  ['linked', 'ZELL_MONEY', () => newMethod('is-linked')],
  ['store', 'APP_STORE', () => ({ type: 'buy-in-app' })],
])('the visitor “%s” buys one plan, though the button is pressed twice', async (visitor, platform, press) => {
  const { buy, keysOfCharges, plans } = await openShop(visitor);
  const { checkout, reach } = buy('pro', { platform });
  await reach('cartReady');
  checkout.send(press());
  checkout.send(press());
  await reach('succeeded');
  expect(new Set(await keysOfCharges()).size).toBe(1);
  expect(await plans()).toEqual(['pro']);
});

test('a charge interrupted by closing its page is resumed and paid only once', async () => {
  const { buy, keysOfCharges, plans } = await openShop('restart');
  const { checkout, reach } = buy('pro');
  await reach('cartReady');
  let kept: Attempt | undefined;
  checkout.subscribe(() => {
    kept ??= checkout.getSnapshot().paymentPending ? checkout.getSnapshot().redirectResume : undefined;
  });
  checkout.send(newMethod('slow-bank'));
  await reach('polling');
  const nextPage = await openShop('restart');
  await nextPage.buy('pro', { resume: kept }).reach('succeeded');
  expect(new Set(await keysOfCharges()).size).toBe(1);
  expect(await plans()).toEqual(['pro']);
});

test('a change to a cheaper plan takes effect at the end of the paid month', async () => {
  const { edge, buy, plans } = await openShop('change');
  const change = async (skuId: string) => {
    const [held] = await edge.getSubscriptions();
    const plan = { skuId, pricingId: 'monthly', quantity: 1, ...market };
    const { checkout, reach } = buy(
      skuId,
      held ? { change: { ...plan, subscriptionId: held.subscriptionId } } : {},
    );
    await reach('cartReady');
    checkout.send({ type: 'confirm', payment: { kind: 'charge', paymentMethodId: 'card-novapay' } });
    await reach('succeeded');
    checkout.dispose();
  };
  for (const plan of ['pro', 'max', 'lite']) await change(plan);
  expect(await plans()).toEqual(['max']);
  expect(await edge.getSubscriptions()).toMatchObject([{ scheduledChange: { skuId: 'lite' } }]);
});
