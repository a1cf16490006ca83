import type { ShoppingCard } from '../../../../../card-formats/shopping/shopping.ts';
import type { CardLayout } from '../../../cards/cardKind.ts';
import { shoppingLayoutOf, shownOfferOf } from '../../../cards/shopping/shoppingFacts.ts';
import { cardFrameHeight, cardMeasures, cardRowHeight } from './measures.ts';

const HERO_PX = 186;
const CAROUSEL_PX = 28 + 264;

export function shoppingCardHeight(
  { products, compare, followUps }: ShoppingCard,
  { mode }: CardLayout,
): number {
  const picks = products.filter(shownOfferOf);
  if (picks.length === 0) return 0;
  const { headerPx, headerWithSubtitlePx, thumbnailPx, followUpPx } = cardMeasures;
  const bodyPx = {
    single: HERO_PX,
    list: cardFrameHeight(
      compare?.verdict ? headerWithSubtitlePx : headerPx,
      ...picks.map(() => cardRowHeight(2, thumbnailPx)),
    ),
    carousel: CAROUSEL_PX,
  }[shoppingLayoutOf(picks.length)];
  return bodyPx + (mode === 'ask' && followUps?.length ? followUpPx : 0);
}
