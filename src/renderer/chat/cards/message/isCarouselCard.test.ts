import { expect, test } from 'vitest';
import { sampleCards } from '../../../../card-formats/samples/sampleCards.ts';
import type { ResultCard } from '../../../../card-formats/resultCard.ts';
import { isCarouselCard } from './isCarouselCard.ts';

const { shopping, hotels, zell, flights } = sampleCards;
const [product] = shopping.products;

test.each<[ResultCard, boolean]>([
  [hotels, true],
  [flights, false],
  [{ ...shopping, products: [product!] }, false],
  [{ ...shopping, products: [product!, product!, product!, product!] }, true],
  [{ ...zell, zell: { view: 'who_to_follow', users: [] } }, true],
])('%#: a row of tiles is %s', (card, isCarousel) => {
  expect(isCarouselCard(card)).toBe(isCarousel);
});
