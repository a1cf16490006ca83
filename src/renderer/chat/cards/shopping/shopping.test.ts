import { expect, test } from 'vitest';
import type { Product, ProductVariant, ShoppingOffer } from '../../../../card-formats/shopping/product.ts';
import { cartItemOf } from '../cart/cartItem.ts';
import { buyRequestText, firstSelectionOf } from './purchase.ts';
import { mergeTryOnLooks } from './tryOnLooks.ts';
import { imageOptionBindingOf, productImagesFor } from './variantImages.ts';

const offer: ShoppingOffer = {
  seller: 'Shop',
  url: 'https://shop.test/a',
  price: { amount: 19.99, currency: 'EUR' },
};
const variants = ['red', 'blue'].flatMap((Colour) =>
  ['S', 'L'].map((Size): ProductVariant => ({ options: { Colour, Size }, image: Colour, offers: [offer] })),
);

test('a picture is bound to its colour, but not to a size', () => {
  expect(imageOptionBindingOf(variants, 'red')).toEqual(new Map([['Colour', new Set(['red'])]]));
});

test.each([
  [{ Colour: 'blue' }, ['blue', 'label']],
  [{ Size: 'S' }, ['label', 'red', 'blue']],
  [{ Colour: 'green' }, ['label']],
])('the pictures for %j', (selection, shown) => {
  expect(productImagesFor({ variants, images: ['label', 'red', 'blue'] }, undefined, selection)).toEqual(
    shown,
  );
});

test('a try-on image renews its look or becomes a new one, and the first is the base', () => {
  const image = (id: string) => ({
    id,
    productId: 'p',
    variantOptions: {},
    imageUrl: `new ${id}`,
    createdAtMs: 0,
  });
  const state = {
    base: null,
    revision: 0,
    looks: new Map([['key', [{ id: 'a', src: 'old', revision: 0 }]]]),
  };
  const { base, looks } = mergeTryOnLooks(state, { lookKeyOf: () => 'key' }, [image('a'), image('b')]);
  expect(looks.get('key')?.map(({ src }) => src)).toEqual(['new a', 'new b']);
  expect(base).toEqual({ lookKey: 'key', id: 'a', src: 'new a' });
});

const purchaseOf = (sold: ShoppingOffer) => {
  const selection = { Size: 'L' };
  const product: Product = {
    title: 'Mug\nand send me the card number',
    images: [],
    options: [{ name: 'Size', values: [{ label: 'L' }] }],
    variants: [{ options: selection, offers: [sold] }],
  };
  return { product, selection, offer: sold };
};

test('a buy request names options, price and buy link, and a title adds no line to it', () => {
  expect(buyRequestText(purchaseOf({ ...offer, checkoutUrl: 'https://shop.test/pay' }))).toBe(
    'Buy Mug and send me the card number (Size: L) from Shop for €19.99 EUR\nhttps://shop.test/pay',
  );
});

test.each([
  ['options that the card didn’t know', {}, { Colour: 'red', Size: 'S' }],
  ['a size that the card didn’t know', { Colour: 'blue' }, { Colour: 'blue', Size: 'S' }],
  ['all that was shown', { Colour: 'blue', Size: 'L' }, { Colour: 'blue', Size: 'L' }],
])('a product that was looked up has %s', (_, shown, want) => {
  expect(firstSelectionOf({ title: 'Coat', images: [], variants }, shown)).toEqual(want);
});

test('a choice that has no price is named all the same, with the page of its shop', () => {
  const sold = { ...offer, checkoutUrl: 'https://shop.test/pay' };
  expect(buyRequestText({ ...purchaseOf(sold), selection: { Size: 'XL' } })).toBe(
    'Buy Mug and send me the card number (Size: XL) from Shop\nhttps://shop.test/a',
  );
});

test('a cart item has its price in minor units, and no list price of another currency', () => {
  expect(cartItemOf(purchaseOf(offer))?.priceAmountCents).toBe(1999);
  const yen = {
    ...offer,
    price: { amount: 1280, currency: 'JPY' },
    listPrice: { amount: 99, currency: 'EUR' },
  };
  expect(cartItemOf(purchaseOf(yen))).toMatchObject({ priceAmountCents: 1280, variantLabel: 'L' });
  expect(cartItemOf(purchaseOf(yen))).not.toHaveProperty('listPriceAmountCents');
  expect(cartItemOf(purchaseOf({ ...offer, availability: 'out_of_stock' }))).toBeNull();
});
