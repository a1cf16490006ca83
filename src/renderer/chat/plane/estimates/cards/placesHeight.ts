import { type PlacesCard, placesCardMode } from '../../../../../card-formats/places/places.ts';
import { CARD_PAGE_SIZE } from '../../../cards/pageSizes.ts';
import { hasPlacesMap } from '../../../cards/places/placesFacts.ts';
import { cardFrameHeight, cardMeasures, cardRowHeight } from './measures.ts';

const MAP_PX = 240;
const STRIP_PX = 206;
const PLACE_ROW_PX = cardRowHeight(2, cardMeasures.thumbnailPx);

export function placesCardHeight(card: PlacesCard): number {
  const { footerPx } = cardMeasures;
  if (placesCardMode(card) === 'carousel')
    return cardFrameHeight(hasPlacesMap(card) ? MAP_PX : 0, STRIP_PX, footerPx);
  return cardFrameHeight(...card.places.slice(0, CARD_PAGE_SIZE).map(() => PLACE_ROW_PX), footerPx);
}
