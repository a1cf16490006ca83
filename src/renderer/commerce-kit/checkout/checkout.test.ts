import { expect, onTestFinished, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { type AttachAnswer, type BillingAddress, ZellMoneyApproval } from '../../client/credits/prepaid.ts';
import { CommerceBusinessError } from '../businessError.ts';
import type { CheckoutPath, PurchaseAnswer, Totals } from '../client/checkoutPath.ts';
import { createPrepaidOnlyCommerceEdge } from '../client/prepaidOnlyEdge.ts';
import { moneyFromUnits } from '../money.ts';
import { normalizeBusinessDetails } from './businessDetails.ts';
import type { CheckoutOptions } from './checkoutState.ts';
import { createCheckoutMachine } from './machine.ts';
import { createSessionCheckoutPath } from './paths.ts';
import { taxIdRefusal } from './refusals.ts';

const total = moneyFromUnits(20, 'USD');
const billingAddress: BillingAddress = { regionCode: 'GB', postalCode: 'SA70 7BP' };
const payment = { kind: 'charge', paymentMethodId: 'card' } as const;
const succeeded: PurchaseAnswer = { status: 'SUCCEEDED', purchaseId: 'one' };
const lost = new CommerceBusinessError('TRANSPORT_FAILURE', 'lost', { retriable: true });
const refused = (code: string) => new CommerceBusinessError(code, code, { retriable: true });

async function open({ cartMs = Infinity, ...options }: Partial<CheckoutOptions> & { cartMs?: number } = {}) {
  const clock = createManualClock();
  const expiresAt = clock.now() + cartMs;
  const path = {
    mint: vi.fn<CheckoutPath['mint']>(async () => ({ cartId: 'cart', expiresAt, total })),
    settle: vi.fn<CheckoutPath['settle']>(async () => succeeded),
    resume: vi.fn<CheckoutPath['resume']>(async () => succeeded),
  };
  const machine = createCheckoutMachine({
    path,
    clock,
    platform: 'STRIPE',
    selections: [],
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
    clock,
    machine,
    reach,
    chargeKeys: () => path.settle.mock.calls.map(([sent]) => sent.idempotencyKey),
  };
}

test('a late answer and a double press still make only one purchase', async () => {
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

test('a refused charge is retried with a new key, one that may still go through with the same key', async () => {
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

test('a new card is saved with one key, even if its owner has to confirm it, and then charged', async () => {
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

test('a purchase paid in the app store is delivered even if its first cart has expired', async () => {
  const buyInApp = vi.fn(async () => 'proof');
  const { path, machine, reach } = await open({ buyInApp });
  path.settle.mockRejectedValueOnce(refused('CART_EXPIRED'));
  machine.send({ type: 'buy-in-app' });
  machine.send({ type: 'buy-in-app' });
  await reach('failed');
  machine.send({ type: 'retry' });
  await reach('succeeded');
  expect(buyInApp).toHaveBeenCalledOnce();
  expect(path.mint).toHaveBeenCalledTimes(2);
  expect(path.settle.mock.calls.map(([sent]) => sent.payment)).toEqual(
    Array(2).fill({ kind: 'in-app-purchase', proof: 'proof' }),
  );
});

test('a lost charge keeps its key, even for another card, until the service declines it', async () => {
  const { path, machine, reach, chargeKeys } = await open();
  path.settle.mockRejectedValueOnce(lost).mockRejectedValueOnce(refused('RATE_LIMITED'));
  machine.send({ type: 'confirm', payment });
  await reach('failed');
  path.settle.mockRejectedValueOnce(refused('CARD_DECLINED'));
  machine.send({ type: 'confirm', payment: { ...payment, paymentMethodId: 'other' } });
  await vi.waitFor(() => expect(machine.getSnapshot().error?.code).toBe('CARD_DECLINED'));
  machine.send({ type: 'confirm', payment });
  await reach('succeeded');
  const [first, second, third, fourth] = chargeKeys();
  expect([second, third]).toEqual([first, first]);
  expect(fourth).not.toBe(first);
});

test.each<{ name: string; answers: ('pending' | 'stalled' | Error)[]; isBack?: boolean; ends: string }>([
  { name: 'approves', answers: ['pending', lost, 'stalled', 'pending'], ends: 'succeeded' },
  { name: 'is not answered', answers: ['stalled'], ends: 'Zell Money did not answer the link' },
  {
    name: 'comes back too early',
    answers: Array(99).fill('pending'),
    isBack: true,
    ends: 'the buyer came back',
  },
  { name: 'never approves', answers: Array(99).fill('pending'), ends: 'was not completed in time' },
])('when the buyer $name in Zell Money, the checkout ends with: $ends', async ({ answers, isBack, ends }) => {
  const approval = { kind: ZellMoneyApproval, exchangeId: 'one' } as const;
  const linkZellMoney = vi.fn<NonNullable<CheckoutOptions['linkZellMoney']>>(async () => {
    const next = answers.shift();
    if (next instanceof Error) throw next;
    if (next === 'stalled') return { kind: 'stalled' };
    return next
      ? { kind: 'action-required', action: approval }
      : { kind: 'attached', paymentMethodId: 'zell' };
  });
  const { path, machine, clock } = await open({ platform: 'ZELL_MONEY', linkZellMoney, cartMs: 20_000 });
  machine.send({ type: 'confirm', payment: { ...payment, isNew: true } });
  if (isBack) {
    await vi.waitFor(() => expect(machine.getSnapshot().status).toBe('requiresAction'));
    machine.send({ type: 'return' });
  }
  await vi.waitFor(async () => {
    await clock.advance(2000);
    const { status, error } = machine.getSnapshot();
    expect(error?.message ?? status).toContain(ends);
  });
  expect(path.settle).toHaveBeenCalledTimes(ends === 'succeeded' ? 1 : 0);
});

test('a payment resumes after its page was left, but not if the price has changed', async () => {
  const action = { kind: 'stripe-setup-action', clientSecret: '' } as const;
  const attachPaymentMethod = vi.fn<CheckoutOptions['attachPaymentMethod']>(async () => ({
    kind: 'action-required',
    action,
  }));
  const first = await open({ attachPaymentMethod, handleAction: async () => 'unfinished' });
  first.machine.send({ type: 'bill', billingAddress });
  first.machine.send({ type: 'confirm', payment: { ...payment, isNew: true } });
  await first.reach('requiresAction');
  const resume = first.machine.getSnapshot().redirectResume!;
  first.machine.dispose();

  attachPaymentMethod.mockResolvedValue({ kind: 'attached', paymentMethodId: 'saved' });
  const next = await open({ attachPaymentMethod, resume });
  await next.reach('succeeded');
  expect(next.chargeKeys()).toEqual([resume.attemptKey]);
  expect(new Set(attachPaymentMethod.mock.calls.map(([{ idempotencyKey }]) => idempotencyKey)).size).toBe(1);

  const dearer = { ...resume, expected: { ...resume.expected, total: moneyFromUnits(19, 'USD') } };
  const last = await open({ attachPaymentMethod, resume: dearer });
  await vi.waitFor(() =>
    expect(last.machine.getSnapshot().submitRefused?.code).toBe('OFFER_REVIEW_REQUIRED'),
  );
  expect(last.path.settle).not.toHaveBeenCalled();
  last.machine.send({ type: 'resume', purchaseId: 'one' });
  await vi.waitFor(() => expect(last.machine.getSnapshot().error?.code).toBe('RESUME_STATE_LOST'));
});

test('a checkout fails at once where only prepaid credits are supported', async () => {
  const edge = createPrepaidOnlyCommerceEdge();
  const session = { edge, selections: [], platform: 'STRIPE', getSessionToken: async () => 'token' };
  const { machine } = await open({ path: createSessionCheckoutPath(session) });
  expect(machine.getSnapshot()).toMatchObject({ status: 'failed', error: { code: 'PREPAID_ONLY' } });
});

test('a prepared offer has to be reviewed again once it has expired or needs a new cart', async () => {
  const edge = createPrepaidOnlyCommerceEdge();
  const path = (expiresAt: number) =>
    createSessionCheckoutPath({
      edge,
      selections: [],
      platform: 'STRIPE',
      getSessionToken: async () => 'token',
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
])('of the business details %j, %j is kept', (typed, kept) => {
  expect(normalizeBusinessDetails(typed)).toEqual(kept);
});

test.each([
  ['TAX_ID_INVALID', 'TAX_ID_INVALID: No such number. ', { reason: 'No such number.' }],
  ['TAX_ID_INVALID', 'TAX_ID_INVALID:', {}],
  ['ADDRESS_INVALID', 'TAX_ID_INVALID: No', undefined],
])('reading why a tax id was refused from %s “%s”', (code, message, reason) => {
  expect(taxIdRefusal({ code, message })).toEqual(reason);
});
