import { expect, test } from 'vitest';
import { parseCartItem, parseCartLine } from './cartItem.ts';

const item = {
  offerUrl: 'https://shop.test/offer',
  options: [{ name: 'Size', value: 'M' }],
  title: 'Shirt',
  imageUrl: '',
  variantLabel: '',
  productUrl: 'https://shop.test/shirt',
  store: { name: 'Shop', logoUrl: '', siteUrl: 'https://shop.test' },
  priceAmountCents: 1000,
  priceCurrency: 'EUR',
};

test.each([
  ['no title', { title: ' ' }],
  ['a script for an address', { offerUrl: 'javascript:alert(1)' }],
  ['a script for a picture', { imageUrl: 'javascript:alert(1)' }],
  ['an option without a value', { options: [...item.options, { name: 'Color' }] }],
  ['17 options', { options: Array(17).fill(item.options[0]) }],
  ['a price in parts of a cent', { priceAmountCents: 0.5 }],
  ['a price below zero', { priceAmountCents: -1 }],
  ['a currency in small letters', { priceCurrency: 'eur' }],
])('an item with %s is refused', (_, change) => {
  expect(parseCartItem({ ...item, ...change })).toBeNull();
});

test('a cart item keeps only known fields, and a former price only if it was higher', () => {
  const option = { ...item.options[0], secret: 1 };
  const long = { productJson: 'x'.repeat(16_385) };

  expect(parseCartItem({ ...item, ...long, options: [option], listPriceAmountCents: 1000, more: 1 })).toEqual(
    item,
  );
  expect(parseCartItem({ ...item, listPriceAmountCents: 1001 })).toHaveProperty('listPriceAmountCents', 1001);
});

test('a stored cart line is kept even if this version does not know its checkout status', () => {
  const line = { item, quantity: 2, addedAtMs: 5 };
  const checkout = { startedAtMs: 9, status: 'from a later version', isLocked: 'yes' };

  expect(parseCartLine({ ...line, checkout, isSoldOut: false })).toEqual({
    ...line,
    checkout: { startedAtMs: 9, status: 'unknown', isLocked: false },
  });
  expect(parseCartLine({ ...line, checkout: { ...checkout, startedAtMs: 0 } })).toEqual(line);
  expect(parseCartLine({ ...line, quantity: 0 })).toBeNull();
});
