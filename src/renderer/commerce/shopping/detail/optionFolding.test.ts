import { expect, test } from 'vitest';
import type { ProductVariant, ShoppingOffer } from '../../../../card-formats/shopping/product.ts';
import { foldOptionValues } from './optionFolding.ts';

const offer: ShoppingOffer = {
  seller: 'Shop',
  url: 'https://shop.test/a',
  price: { amount: 19.99, currency: 'EUR' },
};

test.each([
  ['a', undefined, 'bcdefghija', ''],
  ['abc', undefined, 'defghij', 'abc'],
  ['abc', 'b', 'defghijb', 'ac'],
])('with %s sold out and %s chosen, the preview is %s', (soldOut, chosen, preview, folded) => {
  const labels = 'abcdefghij'.split('');
  const sizes = labels.map(
    (Size): ProductVariant => ({
      options: { Size },
      offers: [soldOut.includes(Size) ? { ...offer, availability: 'out_of_stock' } : offer],
    }),
  );
  const option = { name: 'Size', values: labels.map((label) => ({ label })) };
  const result = foldOptionValues({ variants: sizes }, chosen ? { Size: chosen } : {}, option);
  const shown = [result.preview, result.folded].map((list) => list.map(({ value }) => value.label).join(''));
  expect(shown).toEqual([preview, folded]);
});
