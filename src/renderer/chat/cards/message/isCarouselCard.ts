import type { ResultCard } from '../../../../card-formats/resultCard.ts';
import { picksOf } from '../shopping/picks.ts';
import { shoppingLayoutOf } from '../shopping/shoppingFacts.ts';

/** Cards that hold a row of tiles, or a grid of them where there is room, and no text that needs a margin. */
export function isCarouselCard(card: ResultCard): boolean {
  switch (card.kind) {
    case 'places':
    case 'hotels':
    case 'car_rentals':
    case 'car_rental_locations':
    case 'car_rental_location':
      return true;
    case 'shopping':
      return shoppingLayoutOf(picksOf(card).length) === 'carousel';
    case 'zell':
      return card.zell.view === 'who_to_follow';
    default:
      return false;
  }
}
