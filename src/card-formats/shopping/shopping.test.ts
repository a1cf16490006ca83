import { expect, test } from 'vitest';
import { readShoppingCard, readStoredShoppingCard } from './shopping.ts';
import { readShoppingSummary } from './shoppingSummary.ts';

const price = { amount: 10, currency: 'EUR' };
const offer = { seller: 'Alder', url: 'https://a.example/', price };
const variant = (options: unknown, fields = {}) => ({ options, offers: [{ ...offer, ...fields }] });
const product = { title: 'Mug', images: [], variants: [variant({})] };
const read = (fields: object, options = {}) =>
  readShoppingCard({ products: [{ ...product, ...fields }] }, options);

test('a product’s options are completed with those that its variants use', () => {
  const { card, errors, fixups } = read({
    options: [{ name: 'Colour', values: [{ label: 'Red' }] }],
    variants: [
      variant({ Colour: 'Red' }),
      variant({ Colour: 'red' }),
      variant({ Colour: 'Blue', Size: 'L' }),
      variant({ Shape: 1 }),
    ],
  });
  expect(card?.products[0]).toMatchObject({
    options: [
      { name: 'Colour', values: [{ label: 'Red' }, { label: 'Blue' }] },
      { name: 'Size', values: [{ label: 'L' }] },
    ],
    variants: [{ options: { Colour: 'Red' } }, { options: { Colour: 'Blue', Size: 'L' } }],
  });
  expect(fixups).toEqual({ namesAdded: 1, valuesAdded: 2, recased: 1 });
  expect(errors).toEqual([
    expect.stringMatching(/variants\[1\] .* once case is ignored/),
    expect.stringContaining('variants[3].options must give'),
  ]);
});

test.each([
  [{ rating: { value: 5.1 } }, '.rating.value must be from 0 to 5.'],
  [{ keySpec: 'Weight' }, `.keySpec "Weight" isn't one of its specs: none.`],
  [
    { variants: [variant({}, { listPrice: price })] },
    '.variants[0].offers[0].listPrice must be above price, in the same currency.',
  ],
  [
    { variants: [variant({}), variant({})] },
    '.variants[1] repeats a combination another variant already lists.',
  ],
])('%j is dropped, and the product stays', (fields, sentence) => {
  const { card, errors } = read(fields);
  expect({ card, errors }).toEqual({ card: { products: [product] }, errors: [`products[0]${sentence}`] });
});

test('only new cards are checked against the list of currencies', () => {
  const variants = [variant({}, { price: { amount: 1, currency: 'QQQ' } })];
  expect(read({ variants }).card).toBeUndefined();
  expect(read({ variants }, { strict: false }).card).toBeDefined();
});

test('alternatives are read on request, one level deep', () => {
  const alternatives = [{ ...product, alternatives: [product] }];
  expect(read({ alternatives }).card?.products).toEqual([product]);
  expect(read({ alternatives }, { alternatives: true }).card?.products[0]?.alternatives).toEqual([product]);
});

test('a product keeps its place in the card if another one can’t be read', () => {
  const sent = { kind: 'shopping', v: 2, sentAtMs: 1, products: [product, { title: 'Cup' }, product] };
  expect(readStoredShoppingCard(sent)).toMatchObject({ products: [product, product], places: [0, 2] });
});

test('a comparison keeps the rows that every product has', () => {
  const products = [product, { ...product, title: 'Cup', specs: [{ label: 'Weight', value: '1 kg' }] }];
  const compare = { rows: [{ spec: 'price', better: 'cheap' }, { spec: 'Weight' }] };
  const { card, errors } = readShoppingCard({ products, compare });
  expect(card?.compare).toEqual({ rows: [{ spec: 'price' }] });
  expect(errors).toEqual([
    'compare.rows[1].spec "Weight" is missing on Mug; every compared product needs it.',
  ]);
});

test.each([
  [{}, true],
  [{ seller: '' }, false],
  [{ price: { amount: '10', currency: 'EUR' } }, false],
])('a summary whose line has %j is readable: %s', (fields, reads) => {
  const summary = { kind: 'shopping', lines: [{ title: 'Mug', ...offer, ...fields }] };
  expect(readShoppingSummary(summary)).toEqual(reads ? summary : undefined);
});
