import { expect, onTestFinished, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { AttachAnswer, BillingAddress } from '../../client/payments/prepaid.ts';
import { CommerceBusinessError } from '../businessError.ts';
import type { CheckoutPath, PurchaseAnswer, Totals } from '../client/checkoutPath.ts';
import { createPrepaidOnlyCommerceEdge } from '../client/prepaidOnlyEdge.ts';
import { moneyFromUnits } from '../money.ts';
import { normalizeBusinessDetails } from './businessDetails.ts';
import type { CheckoutOptions } from './checkoutState.ts';
import { createCheckoutMachine } from './machine.ts';
import { createSessionCheckoutPath } from './paths.ts';

const total = moneyFromUnits(20, 'USD');
const billingAddress: BillingAddress = { regionCode: 'GB', postalCode: 'SA70 7BP' };
const payment = { kind: 'charge', paymentMethodId: 'card' } as const;
const succeeded: PurchaseAnswer = { status: 'SUCCEEDED', purchaseId: 'one' };
const lost = new CommerceBusinessError('TRANSPORT_FAILURE', 'lost', { retriable: true });
const refused = (code: string) => new CommerceBusinessError(code, code, { retriable: true });

async function open(options: Partial<CheckoutOptions> = {}) {
  const clock = createManualClock();
  const path = {
    mint: vi.fn<CheckoutPath['mint']>(async () => ({ cartId: 'cart', expiresAt: Infinity, total })),
    settle: vi.fn<CheckoutPath['settle']>(async () => succeeded),
    resume: vi.fn<CheckoutPath['resume']>(async () => succeeded),
  };
  const machine = createCheckoutMachine({
    ...{ path, clock, platform: 'STRIPE', selections: [] },
    claimPayment: () => true,
    attachPaymentMethod: async () => ({ kind: 'attached', paymentMethodId: 'saved' }),
    ...options,
  });
  onTestFinished(machine.dispose);
  machine.send({ type: 'start' });
  const reach = (status: string) =>
    vi.waitFor(async () => {
      await clock.advance(10_000);
      expect(machine.getSnapshot().status).toBe(status);
    });
  await vi.waitFor(() => expect(machine.getSnapshot().status).not.toBe('mintingCart'));
  return {
    path,
    machine,
    reach,
    chargeKeys: () => path.settle.mock.calls.map(([sent]) => sent.idempotencyKey),
  };
}

test('a charge that is answered late, and a button that is pressed twice, make one purchase', async () => {
  const { path, machine, reach, chargeKeys } = await open();
  path.settle.mockRejectedValueOnce(lost).mockResolvedValueOnce({ status: 'PENDING', purchaseId: 'one' });
  path.resume.mockRejectedValueOnce(lost);
  machine.send({ type: 'confirm', payment });
  machine.send({ type: 'confirm', payment });
  await vi.waitFor(() => expect(machine.getSnapshot().paymentPending).toBe(true));
  await reach('succeeded');
  expect(chargeKeys()).toHaveLength(2);
  expect(new Set(chargeKeys()).size).toBe(1);
  expect(path.resume).toHaveBeenCalledTimes(2);
});

test('what is refused is charged anew, and what may still go through is not', async () => {
  const { path, machine, reach, chargeKeys } = await open({ handleAction: async () => 'declined' });
  const action = { kind: 'stripe-setup-action', clientSecret: '' } as const;
  path.settle
    .mockRejectedValueOnce(refused('CARD_DECLINED'))
    .mockResolvedValueOnce({ status: 'PENDING', purchaseId: 'one', action });
  path.resume.mockResolvedValue({ status: 'PENDING', purchaseId: 'one' });
  for (const code of ['CARD_DECLINED', 'ACTION_UNSETTLED']) {
    machine.send({ type: 'confirm', payment });
    await reach('failed');
    expect(machine.getSnapshot().error).toMatchObject({ code, recovery: 'retry-payment' });
  }
  machine.send({ type: 'confirm', payment });
  await reach('succeeded');
  const [first, second, third] = chargeKeys();
  expect(second).not.toBe(first);
  expect(third).toBe(second);
});

test('a new card is saved under one key while its owner is asked, and then charged', async () => {
  const action = { kind: 'stripe-setup-action', clientSecret: '' } as const;
  const attachPaymentMethod = vi
    .fn<CheckoutOptions['attachPaymentMethod']>(
      async (): Promise<AttachAnswer> => ({
        kind: 'attached',
        paymentMethodId: 'saved',
      }),
    )
    .mockResolvedValueOnce({ kind: 'action-required', action });
  const { path, machine, reach } = await open({
    attachPaymentMethod,
    handleAction: async () => 'unfinished',
  });
  machine.send({ type: 'confirm', payment: { ...payment, isNew: true } });
  await vi.waitFor(() => expect(machine.getSnapshot().submitRefused?.code).toBe('ADDRESS_REQUIRED'));
  machine.send({ type: 'bill', billingAddress });
  machine.send({ type: 'confirm', payment: { ...payment, isNew: true } });
  await vi.waitFor(() => expect(machine.getSnapshot().status).toBe('requiresAction'));
  machine.send({ type: 'return' });
  await reach('succeeded');
  const keys = attachPaymentMethod.mock.calls.map(([{ idempotencyKey }]) => idempotencyKey);
  expect(keys).toEqual([keys[0], keys[0]]);
  expect(path.settle.mock.calls).toMatchObject([[{ payment: { paymentMethodId: 'saved' }, billingAddress }]]);
});

test('a tax estimate for an earlier cart is dropped', async () => {
  const at = (units: number) => {
    const sum = moneyFromUnits(units, 'USD');
    return { subtotal: sum, tax: sum, total: sum };
  };
  const early = Promise.withResolvers<Totals>();
  const estimateTax = vi.fn(async () => at(20)).mockReturnValueOnce(early.promise);
  const { machine } = await open({ estimateTax });
  machine.send({ type: 'bill', billingAddress });
  machine.send({ type: 'start' });
  const isReady = () =>
    expect(machine.getSnapshot().taxEstimate).toEqual({ status: 'ready', estimate: at(20) });
  await vi.waitFor(isReady);
  early.resolve(at(1));
  await early.promise;
  isReady();
});

test('this app’s own service refuses a checkout at its first step', async () => {
  const edge = createPrepaidOnlyCommerceEdge();
  const session = { edge, selections: [], platform: 'STRIPE', getSessionToken: async () => 'token' };
  const { machine } = await open({ path: createSessionCheckoutPath(session) });
  expect(machine.getSnapshot()).toMatchObject({ status: 'failed', error: { code: 'PREPAID_ONLY' } });
});

test('an offer that runs out while its cart is made has to be reviewed again', async () => {
  const edge = createPrepaidOnlyCommerceEdge();
  const path = (expiresAt: number) =>
    createSessionCheckoutPath({
      ...{ edge, selections: [], platform: 'STRIPE', getSessionToken: async () => 'token' },
      preparedSession: { sessionToken: 'token', expiresAt },
    });
  const { signal } = new AbortController();
  await expect(path(0).mint(false, signal)).rejects.toMatchObject({ code: 'OFFER_REVIEW_REQUIRED' });
  await expect(path(Infinity).mint(true, signal)).rejects.toMatchObject({ code: 'OFFER_REVIEW_REQUIRED' });
});

test.each([
  [{ billingName: ' Ada ', taxId: { type: 'vat', value: ' ' } }, { billingName: 'Ada' }],
  [{ billingName: ' ', taxId: { type: ' vat', value: '1 ' } }, { taxId: { type: 'vat', value: '1' } }],
  [{ billingName: '' }, undefined],
])('the business details %j', (typed, kept) => {
  expect(normalizeBusinessDetails(typed)).toEqual(kept);
});
