import { expect, test } from 'vitest';
import type { Product, ShoppingOffer } from '../../../../card-formats/shopping/product.ts';
import { firstSelectionOf } from '../../../chat/cards/shopping/purchase.ts';
import { shownPurchaseOf, withShownChoices } from './shownPurchase.ts';

const offerOf = (seller: string, amount: number, path = 'coat'): ShoppingOffer => ({
  seller,
  url: `https://${seller}.test/${path}`,
  price: { amount, currency: 'EUR' },
});
const coatOf = (colours: string[], ...offers: ShoppingOffer[]): Product => ({
  title: 'Coat',
  images: [],
  options: [{ name: 'Colour', values: colours.map((label) => ({ label })) }],
  variants: colours.map((Colour) => ({ options: { Colour }, offers })),
});
const shown = offerOf('alder', 45);
const card = coatOf(['Blue', 'Red'], shown);
const hat = { ...coatOf(['Blue'], offerOf('alder', 9, 'hat')), title: 'Hat' };
const soldOutAt = (seller: string): ShoppingOffer => ({
  ...offerOf(seller, 45),
  availability: 'out_of_stock',
});

test.each<[string, Product, boolean, string, number]>([
  [
    'another shop first',
    coatOf(['Red', 'Blue'], offerOf('birch', 39), offerOf('alder', 47)),
    false,
    'alder',
    47,
  ],
  ['the shop’s other offer first', coatOf(['Blue'], offerOf('alder', 20, 'used'), shown), false, 'alder', 45],
  ['the shop sold out', coatOf(['Blue'], soldOutAt('alder'), offerOf('birch', 39)), false, 'birch', 39],
  ['the colours named otherwise', coatOf(['red', 'blue'], offerOf('alder', 47)), false, 'alder', 45],
  ['its place taken by another', hat, false, 'alder', 45],
  ['some colours cut off', coatOf(['Blue'], offerOf('alder', 47)), true, 'alder', 45],
])(
  'a looked-up product with %s is bought as its card has shown it',
  (_, product, truncated, seller, amount) => {
    const choice = { Colour: 'Blue' };
    const full = withShownChoices({ product, truncated }, card, choice);
    expect(full.title).toBe('Coat');
    const selection = firstSelectionOf(full, choice);
    expect(selection).toEqual(choice);
    expect(shownPurchaseOf(full, selection, shown).toBuy?.offer).toMatchObject({ seller, price: { amount } });
  },
);

test('a product sold out everywhere still shows the shop named on its card', () => {
  const product = coatOf(['Blue'], soldOutAt('birch'), soldOutAt('alder'));
  const { toBuy, storeOffer } = shownPurchaseOf(product, { Colour: 'Blue' }, shown);
  expect([toBuy, storeOffer?.seller]).toEqual([null, 'alder']);
});
