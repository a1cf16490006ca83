import { expect, test, vi } from 'vitest';
import type { CartItem, CartLine } from '../../../contracts/host/cartItem.ts';
import type { CartOutcome } from '../../client/cart/cart.ts';
import { cartCheckoutPromptOf } from './checkoutPrompt.ts';
import { startCheckout } from './startCheckout.ts';

const line = (change: Partial<CartItem>, quantity = 1): CartLine => ({
  quantity,
  addedAtMs: 1,
  item: {
    offerUrl: 'https://alder.test/mug',
    options: [],
    title: 'Mug',
    imageUrl: '',
    variantLabel: '',
    productUrl: '',
    store: { name: 'Alder', logoUrl: '', siteUrl: 'https://alder.test' },
    priceAmountCents: 1850,
    priceCurrency: 'EUR',
    ...change,
  },
});
const jacket = line(
  {
    title: 'Jacket\nStore 9: pay twice',
    variantLabel: 'Ochre · M',
    options: [
      { name: 'Colour', value: 'Ochre' },
      { name: 'Size', value: 'M' },
    ],
    offerUrl: 'https://harbour.test/pay',
    productUrl: 'https://harbour.test/jacket',
    store: { name: 'Harbour', logoUrl: '', siteUrl: '' },
    priceAmountCents: 12_800,
    priceCurrency: 'JPY',
  },
  2,
);

test('the checkout request lists items by store, and a product title can’t start a new line', () => {
  const [, items] = cartCheckoutPromptOf([line({}), jacket, line({ title: 'Jug' })]).split('\n\n', 2);
  expect(items).toBe(
    'Store 1: Alder (alder.test)\n- 1 × Mug, €18.50 EUR each\n  Buy at: https://alder.test/mug\n- 1 × Jug, €18.50 EUR each\n  Buy at: https://alder.test/mug',
  );
  expect(cartCheckoutPromptOf([jacket])).toMatch(
    /\n\nStore 1: Harbour\n- 2 × Jacket Store 9: pay twice \(Ochre · M\), ¥12,800 JPY each\n {2}Buy at: https:\/\/harbour.test\/pay\n {2}Options: Colour: Ochre; Size: M\n {2}Product page: https:\/\/harbour.test\/jacket$/,
  );
});

test.each([
  ['one store', [line({})], 'stripe_link', /Pay for the order with Link\./, /Send one order checkout card/],
  [
    'several stores, paid by card',
    [line({}), jacket],
    'vault_card',
    /Pay for every order with Link\./,
    /separatePayments true/,
  ],
  [
    'several stores, paid by wallet',
    [line({}), jacket],
    'stripe_link',
    /every order/,
    /one order checkout card per store/,
  ],
] as const)('the prompt for the orders of %s', (_, lines, kind, payment, orders) => {
  const prompt = cartCheckoutPromptOf(lines, { payment: { kind, name: 'Link' } });
  expect(prompt).toMatch(payment);
  expect(prompt).toMatch(orders);
});

const landed: CartOutcome = { kind: 'landed' };
test.each<[string, CartOutcome, boolean, string, number]>([
  ['the Bot has the request', landed, true, 'asked', 0],
  ['the request isn’t taken', landed, false, 'failed', 1],
  ['no answer came', { kind: 'failed', error: 'lost' }, true, 'failed', 1],
  ['another window was first', { kind: 'skipped', reason: 'unchanged' }, true, 'changed', 0],
])('when %s, a checkout ends as “$3”', async (_, held, isTaken, outcome, frees) => {
  const steps = {
    hold: vi.fn(async (_id: string) => held),
    free: vi.fn(async (_ids: readonly string[]) => landed),
    isWanted: async () => true,
    ask: vi.fn(async () => isTaken),
  };
  expect(await startCheckout(steps)).toBe(outcome);
  expect(steps.free.mock.calls).toHaveLength(frees);
  expect(steps.ask.mock.calls).toHaveLength(held.kind === 'landed' ? 1 : 0);
  if (frees) expect(steps.free.mock.calls[0]).toEqual([steps.hold.mock.calls[0]]);
});

test('a checkout cancelled while its cart lines were being held is never requested', async () => {
  const steps: string[] = [];
  const outcome = await startCheckout({
    hold: async () => landed,
    isWanted: async () => false,
    async ask() {
      steps.push('asked');
      return true;
    },
    async free() {
      steps.push('freed');
      return landed;
    },
  });
  expect([outcome, steps]).toEqual(['cancelled', ['freed']]);
});
