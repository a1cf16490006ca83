import { act } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { PaymentMethodsEdge } from '../../client/credits/prepaid.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { writeInto } from '../amounts/testing/writeInto.ts';
import { CommerceBusinessError } from '../businessError.ts';
import { createCommerceClient } from '../client/commerceClient.ts';
import type { CommerceEdge } from '../client/commerceEdge.ts';
import { createPrepaidOnlyCommerceEdge } from '../client/prepaidOnlyEdge.ts';
import { CommerceProvider } from '../CommerceProvider.tsx';
import { CommerceRoot } from '../CommerceRoot.tsx';
import { MivrenTopUpModal } from '../top-up/MivrenTopUpModal.tsx';
import { getCommerceI18n } from '../texts/i18n.ts';
import { createMemoryEdge } from '../wallet/memoryEdge.ts';
import { createPrepaidClient } from '../wallet/prepaidClient.ts';
import { attachCard } from './attachCard.ts';
import { paymentMethodLabel } from './labels.ts';
import { createSetupHandlerRegistry, type SetupHandler } from './setupHandler.ts';
import { StackedPaymentMethodsDialog } from './StackedDialog.tsx';

const shown = () => [...document.querySelectorAll('[role$="dialog"][data-open]')].at(-1)!;
const settle = () => act(async () => new Promise((resolve) => setTimeout(resolve, 30)));
const press = async (label: string, role = 'button') => {
  await settle();
  const pressed = await vi.waitUntil(() =>
    [...document.querySelectorAll<HTMLElement>(role)].findLast((one) => one.textContent === label),
  );
  // A button that pays ignores presses until it has stood still for a while.
  await vi.waitUntil(() => !pressed.hasAttribute('data-settling'));
  await act(async () => {
    pressed.focus();
    pressed.click();
  });
  await settle();
};
const type = (name: string, value: string) =>
  act(async () => {
    const input = shown().querySelector<HTMLInputElement>(`[name="${name}"]`)!;
    writeInto(input, value, 0, input.value.length);
    input.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertText', data: value }));
  });
const choose = async (from: string, card: string) => {
  await press(from, '[role="combobox"]');
  await press(card, '[role="option"]');
};
const enterCard = async (card: string) => {
  await choose('Choose a card', card);
  await type('addressLine1', '14 Castle Lane');
  await type('city', 'Tenby');
  await type('postalCode', 'SA70 7BP');
};
const close = () => act(async () => shown().querySelector<HTMLElement>('[aria-label="Close"]')!.click());

/** Opens the form for a new card on top of the dialog that buys credits. */
async function openCardForm(answers: Partial<PaymentMethodsEdge> = {}) {
  const { edge } = createMemoryEdge();
  const cards = { ...edge.paymentMethods!, ...answers };
  const topUp = vi.spyOn(edge, 'topUp');
  const { getWallet: readWallet } = edge;
  const getWallet = vi.spyOn(edge, 'getWallet');
  const attach = vi.spyOn(cards, 'attachPaymentMethod');
  const client = createPrepaidClient({ edge: { ...edge, paymentMethods: cards } });
  onTestFinished(client.dispose);
  await mount(
    <CommerceRoot prepaidClient={client} themeType="dark" locale="en-GB" onOpenUrl={() => {}}>
      <MivrenTopUpModal open onOpenChange={() => {}} returnUrl="" />
    </CommerceRoot>,
  );
  await press('Add Payment Method');
  await press('Add card');
  return { attach, topUp, getWallet, readWallet };
}

test('after a declined card, another can be entered without retyping the address, and pays next', async () => {
  const { attach, topUp } = await openCardForm();
  await choose('Choose a card', 'Test card without funds');
  await type('addressLine1', '14 Castle Lane');
  await type('city', 'Tenby');
  await type('postalCode', '94110');
  await press('Save card');
  expect(attach).not.toHaveBeenCalled();
  expect(document.activeElement).toHaveProperty('name', 'postalCode');

  await type('postalCode', 'SA70 7BP');
  await press('Save card');
  expect(shown().textContent).toContain('Your card has insufficient funds. Try a different card.');
  await choose('Test card without funds', 'Test card');
  await press('Try again');
  expect(attach.mock.calls.map(([{ billingAddress }]) => billingAddress)).toEqual(
    Array(2).fill({
      regionCode: 'GB',
      postalCode: 'SA70 7BP',
      addressLines: ['14 Castle Lane'],
      locality: 'Tenby',
    }),
  );
  expect(shown().querySelectorAll('li')).toHaveLength(3);
  await close();
  await press('Checkout');
  const [[request] = []] = attach.mock.calls.slice(1);
  expect(topUp.mock.calls).toMatchObject([[{ paymentMethodId: request!.paymentMethodId }]]);
});

test('a new card is listed only once it is the one that pays', async () => {
  const { attach, topUp, getWallet, readWallet } = await openCardForm();
  await enterCard('Test card');
  const read = Promise.withResolvers<void>();
  getWallet.mockImplementationOnce(() => read.promise.then(readWallet));
  await press('Save card');
  expect(attach).toHaveBeenCalledTimes(1);
  expect(shown().querySelector('li')).toBeNull();
  await act(async () => read.resolve());
  await vi.waitFor(() => expect(shown().querySelectorAll('li')).toHaveLength(3));
  await close();
  await press('Checkout');
  expect(topUp.mock.calls).toMatchObject([[{ paymentMethodId: attach.mock.calls[0]![0].paymentMethodId }]]);
});

test('if the wallet doesn’t list a new card yet, no other card is charged instead', async () => {
  const { attach, topUp, getWallet } = await openCardForm();
  await enterCard('Test card');
  getWallet.mockRejectedValueOnce(new CommerceBusinessError('UNAVAILABLE', 'no', { retriable: true }));
  await press('Save card');
  await close();
  expect(shown().querySelector('[role="combobox"]')!.textContent).toBe('Choose a card');
  await press('Checkout');
  expect(topUp).not.toHaveBeenCalled();
  // The press has read the wallet again.
  expect(shown().querySelector('[role="combobox"]')!.textContent).toBe('Novapay •••• 5100');
  await press('Checkout');
  expect(topUp.mock.calls).toMatchObject([[{ paymentMethodId: attach.mock.calls[0]![0].paymentMethodId }]]);
});

test('retrying a card keeps its key, so that it is saved once; a different card gets a new key', async () => {
  const lost = new CommerceBusinessError('TRANSPORT_FAILURE', 'lost', { retriable: true });
  const attachPaymentMethod = vi.fn<PaymentMethodsEdge['attachPaymentMethod']>().mockRejectedValue(lost);
  await openCardForm({ attachPaymentMethod });
  await enterCard('Test card');
  await press('Save card');
  await press('Try again');
  await choose('Test card', 'Test card of a slow bank');
  await press('Try again');
  const keys = attachPaymentMethod.mock.calls.map(([{ idempotencyKey }]) => idempotencyKey);
  expect(keys.map((key) => keys.indexOf(key))).toEqual([0, 0, 0, 0, 4, 4]);
});

test('retrying a card that may have been saved repeats the same request, then updates its address', async () => {
  const lost = new CommerceBusinessError('TRANSPORT_FAILURE', 'lost', { retriable: true });
  const attachPaymentMethod = vi
    .fn<PaymentMethodsEdge['attachPaymentMethod']>()
    .mockRejectedValueOnce(lost)
    .mockRejectedValueOnce(lost)
    .mockRejectedValueOnce(new Error('offline, so no bearer'))
    .mockResolvedValue({ kind: 'attached', paymentMethodId: 'saved' });
  const setPaymentMethodBillingAddress = vi.fn(async () => {});
  await openCardForm({ attachPaymentMethod, setPaymentMethodBillingAddress });
  await enterCard('Test card');
  await press('Save card');
  await type('city', 'Saundersfoot');
  await press('Try again');
  await press('Try again');
  const [[first]] = attachPaymentMethod.mock.calls as [[unknown]];
  expect(attachPaymentMethod.mock.calls).toEqual(Array(4).fill([first]));
  expect(setPaymentMethodBillingAddress.mock.calls).toMatchObject([
    [{ paymentMethodId: 'saved', billingAddress: { locality: 'Saundersfoot' } }],
  ]);
});

test('after a card is removed, the list stays open with the focus on “Add card”', async () => {
  await openCardForm();
  await press('Cancel');
  await press('Remove');
  await press('Remove');
  expect(shown().querySelectorAll('li')).toHaveLength(1);
  expect(document.activeElement?.textContent).toBe('Add card');
});

test('after the chosen card is removed, nothing is charged until the user chooses another', async () => {
  const { topUp } = await openCardForm();
  await press('Cancel');
  await close();
  await choose('Novapay •••• 4242', 'Meridian •••• 0127');
  await press('Add Payment Method');
  await press('Remove');
  await press('Remove');
  await close();
  await press('Checkout');
  expect(topUp).not.toHaveBeenCalled();
  await choose('Choose a card', 'Novapay •••• 4242');
  await press('Checkout');
  expect(topUp.mock.calls).toMatchObject([[{ paymentMethodId: 'one' }]]);
});

test('Escape leads from the form back to the cards, and what was typed is there again', async () => {
  await openCardForm();
  await type('city', 'Tenby');
  const city = () => shown().querySelector<HTMLInputElement>('[name="city"]');
  const escape = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true });
  await act(async () => city()!.dispatchEvent(escape));
  expect(city()).toBeNull();
  await press('Add card');
  expect(city()?.value).toBe('Tenby');
});

test('while a card is saved, nothing closes the dialog', async () => {
  const answer = Promise.withResolvers<never>();
  await openCardForm({ attachPaymentMethod: () => answer.promise });
  await enterCard('Test card');
  await press('Save card');
  const form = shown();
  const escape = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true });
  await act(async () => form.dispatchEvent(escape));
  expect(shown()).toBe(form);
  await act(async () =>
    answer.reject(new CommerceBusinessError('PERMISSION_DENIED', 'no', { retriable: false })),
  );
  expect(form.textContent).toContain('Only a billing admin can change payment methods.');
});

/** Opens the cards for paying a failed renewal. */
async function openRenewal() {
  const { edge } = createMemoryEdge();
  const payFailedRenewal = vi.fn<NonNullable<CommerceEdge['payFailedRenewal']>>(async () => ({
    kind: 'paid',
  }));
  const wallet = createPrepaidClient({ edge });
  const client = createCommerceClient({
    edge: { ...createPrepaidOnlyCommerceEdge(), ...edge.paymentMethods, payFailedRenewal },
  });
  onTestFinished(client.dispose);
  onTestFinished(wallet.dispose);
  await mount(
    <CommerceRoot prepaidClient={wallet} themeType="dark" locale="en-GB" onOpenUrl={() => {}}>
      <CommerceProvider client={client} locale="en-GB">
        <StackedPaymentMethodsDialog mode="fix" open container={document.body} onClose={() => {}} />
      </CommerceProvider>
    </CommerceRoot>,
  );
  return payFailedRenewal;
}

test('a renewal whose answer was lost is not paid again by another card', async () => {
  const payFailedRenewal = await openRenewal();
  const lost = new CommerceBusinessError('TRANSPORT_FAILURE', 'lost', { retriable: true });
  payFailedRenewal.mockRejectedValueOnce(lost).mockRejectedValueOnce(lost);
  const buttons = () =>
    [...document.querySelectorAll('button')].filter(({ textContent }) => textContent === 'Use this card');
  for (const position of [0, 1]) {
    await vi.waitUntil(() => buttons()[position]?.matches(':not(:disabled, [aria-disabled="true"])'));
    await act(async () => buttons()[position]!.click());
  }
  await vi.waitFor(() => expect(payFailedRenewal).toHaveBeenCalledTimes(3));
  const sent = payFailedRenewal.mock.calls.map(([request]) => request);
  expect(sent.map(({ paymentMethodId }) => paymentMethodId)).toEqual(['one', 'one', 'two']);
  expect(new Set(sent.map(({ idempotencyKey }) => idempotencyKey)).size).toBe(1);
});

test('a card that is added for a renewal pays it', async () => {
  const payFailedRenewal = await openRenewal();
  await press('Add card');
  await enterCard('Test card');
  await press('Use this card');
  await vi.waitFor(() => expect(shown().textContent).toContain('Your renewal is paid'));
  const sent = payFailedRenewal.mock.calls.map(([{ paymentMethodId }]) => paymentMethodId);
  expect(sent).toEqual([expect.stringMatching(/^good/)]);
});

test('attaching a card uses the same key for every retry', async () => {
  const action = { kind: 'stripe-setup-action', clientSecret: 'secret' } as const;
  const attach = vi
    .fn<PaymentMethodsEdge['attachPaymentMethod']>()
    .mockRejectedValueOnce(new CommerceBusinessError('TRANSPORT_FAILURE', 'lost', { retriable: true }))
    .mockResolvedValueOnce({ kind: 'action-required', action })
    .mockResolvedValueOnce({ kind: 'attached', paymentMethodId: 'card' });
  const handleAction = vi.fn(async () => {});
  const deps = { attach, handler: { handleAction }, onAction: () => {} };
  const request = { paymentMethodId: 'token', idempotencyKey: 'key' };
  expect(await attachCard(request, deps)).toBe('card');
  expect(handleAction.mock.calls).toEqual([[action]]);
  expect(attach.mock.calls).toEqual(Array(3).fill([request]));

  attach.mockResolvedValue({ kind: 'action-required', action });
  await expect(attachCard(request, deps)).rejects.toMatchObject({
    code: 'TOO_MANY_ACTIONS',
  });
});

test('a card form can be awaited before it exists, and only one can exist at a time', async () => {
  const clock = createManualClock();
  const registry = createSetupHandlerRegistry(clock);
  const [one, other] = [{}, {}] as SetupHandler[];
  const early = registry.whenRegistered(100);
  const leave = registry.register(one!);
  expect(await early).toBe(one);
  expect(() => registry.register(other!)).toThrow('one registered setup handler at a time');
  leave();
  const late = registry.whenRegistered(100);
  await clock.advance(100);
  expect(await late).toBeNull();
});

test.each([
  [{ paymentType: 'card', displayBrand: 'zephyr', last4: '4242' }, 'Zephyr •••• 4242'],
  [{ paymentType: 'sepa_debit', last4: '1234' }, 'SEPA Direct Debit •••• 1234'],
  [{ paymentType: 'card' }, 'Card'],
  [{ paymentType: 'barter' }, 'barter'],
])('%j is called “%s”', (method, label) => {
  const { say } = getCommerceI18n('en').instance.texts.get();
  expect(paymentMethodLabel({ paymentMethodId: 'one', isDefault: true, ...method }, say)).toBe(label);
});
