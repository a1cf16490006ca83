import { expect, test } from 'vitest';
import { hasOrderExpired, readOrder, siteOfOrder } from './order.ts';
import { readSpendRequest } from './spendRequest.ts';

const euros = (amount: number) => ({ amount, currency: 'EUR' });
const order = {
  orderId: 'o1',
  merchant: { name: 'Alder', url: 'https://www.alder.example/pay' },
  items: [{ title: 'Mug', amount: euros(28) }],
  charges: [{ kind: 'shipping', label: 'Post', amount: euros(5) }],
  total: euros(33),
  payment: { method: 'shop_pay' },
};
const payments = ['Alder', 'Quay'].map((payee) => ({
  payee,
  amount: euros(16.5),
  site: 'https://a.example',
}));

test.each<[what: string, changes: object, isWhole: boolean]>([
  ['all that it needs', {}, true],
  ['a logo that can’t be shown', { merchant: { ...order.merchant, logoUrl: 'none' } }, true],
  ['several payments', { items: [], bulkPayments: payments }, true],
  ['no total', { total: undefined }, false],
  ['no means of payment', { payment: { method: 'cash' } }, false],
  ['nothing bought', { items: [] }, false],
  ['an item without a price', { items: [...order.items, { title: 'Cup' }] }, false],
  [
    'a charge in another currency',
    { charges: [{ ...order.charges[0], amount: { amount: 5, currency: 'USD' } }] },
    false,
  ],
  ['one payment that can’t be read', { bulkPayments: [...payments, { payee: 'Eve' }] }, false],
  ['no site', { merchant: { name: 'Alder' } }, false],
  ['an address without a street', { shipTo: { name: 'Ada' } }, false],
  ['a stay that can’t be read', { stay: {} }, false],
])('an order can be paid only if all of it can be shown: %s', (_, changes, isWhole) =>
  expect(readOrder({ ...order, ...changes })?.isWhole).toBe(isWhole),
);

test('an order shows its merchant’s site, and expires with its price or its checkout', () => {
  expect(siteOfOrder(order)).toBe('alder.example');
  const ends = { priceExpiresAtMs: 2000, expiresAtMs: 3000 };
  const read = readOrder({ ...order, ...ends })!;
  expect([1999, 2000].map((nowMs) => hasOrderExpired(read, nowMs))).toEqual([false, true]);
});

const request = {
  requestId: 'r1',
  status: 'pending',
  amountCents: 1500,
  currency: 'JPY',
  merchantName: 'Alder',
  merchantUrl: 'https://alder.example',
  lineItems: [{ kind: 'item', label: 'Mug', amountCents: 1500 }],
};

test('a request to pay is read whole or not at all, in the units of its currency', () => {
  expect(readSpendRequest(request)).toMatchObject({
    total: { minor: 1500, currency: 'JPY' },
    items: [{ title: 'Mug', amount: { amount: 1500, currency: 'JPY' } }],
  });
  expect(readSpendRequest({ ...request, merchantUrl: 'N/A' })?.merchant).toEqual({ name: 'Alder' });
  expect(readSpendRequest({ ...request, merchantUrl: 'alder.example:8443' })).toMatchObject({
    merchant: { url: 'https://alder.example:8443' },
  });
  for (const changes of [
    { amountCents: 0 },
    { merchantUrl: 'https://alder.example@eve.example' },
    { merchantUrl: 'alder.example@eve.example' },
    { lineItems: [{ kind: 'fee', label: 'Fee', amountCents: -5 }] },
    { flights: [{ flightNumber: 'ZZ 1' }] },
  ])
    expect(readSpendRequest({ ...request, ...changes })).toBeUndefined();
});
