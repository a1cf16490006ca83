import type { CardOfKind } from '../../../../../card-formats/resultCard.ts';
import type { CardLayout } from '../../../cards/cardKind.ts';
import { carRentalConstraints } from '../../../cards/car-rentals/carRentalFacts.ts';
import { hasHotelsMap, hotelConstraints, offeredRoomsOf } from '../../../cards/hotels/hotelFacts.ts';
import { CARD_PAGE_SIZE } from '../../../cards/pageSizes.ts';
import { offersRefresh } from '../../../cards/travel/travelPrices.ts';
import {
  cardFrameHeight,
  cardMeasures,
  cardRowHeight,
  cardSectionHeight,
  stackedHeight,
} from './measures.ts';

// Hotels and rental cars, as `cards/travel/results.css` draws them.
const { headerWithSubtitlePx, footerPx, followUpPx, linePx, smallLinePx, thumbnailPx } = cardMeasures;
const MAP_PX = 240;
const GALLERY_PX = 180;
const TILE_WITHOUT_LINES_PX = 142;
const TILES_PADDING_PX = 12;
const FOUR_COLUMNS_FROM_PX = 600;
const CAR_HEAD_PX = 108;
const PHOTO_ROW_PX = cardRowHeight(2, thumbnailPx);

const factsHeight = (rows: number) => cardSectionHeight(stackedHeight(Array<number>(rows).fill(linePx), 4));
const factRows = (constraints: readonly unknown[]) => (constraints.length > 0 ? 4 : 3);
const firstPageOf = (items: readonly unknown[], rowPx: number) =>
  items.slice(0, CARD_PAGE_SIZE).map(() => rowPx);
const tilesHeight = (rows: number, lines: number) =>
  TILES_PADDING_PX + rows * (TILE_WITHOUT_LINES_PX + lines * smallLinePx);

function gridHeight(count: number, lines: number, { widthPx }: CardLayout): number {
  const columns = widthPx >= FOUR_COLUMNS_FROM_PX ? 4 : 2;
  return tilesHeight(Math.ceil(Math.min(count, CARD_PAGE_SIZE) / columns), lines);
}

function followUpsHeight(
  card: { goodUntilMs: number },
  items: readonly unknown[],
  layout: CardLayout,
): number {
  const showsRefresh = layout.mode === 'ask' && offersRefresh(card, layout);
  return showsRefresh || items.length > CARD_PAGE_SIZE ? followUpPx : 0;
}

export function hotelsCardHeight(card: CardOfKind<'hotels'>, layout: CardLayout): number {
  const head = [cardMeasures.headerPx, factsHeight(factRows(hotelConstraints(card.search)))];
  if (hasHotelsMap(card)) return cardFrameHeight(...head, MAP_PX, tilesHeight(1, 2)) + followUpPx;
  return (
    cardFrameHeight(...head, gridHeight(card.hotels.length, 2, layout)) +
    followUpsHeight(card, card.hotels, layout)
  );
}

export function hotelDetailHeight(card: CardOfKind<'hotel_detail'>, layout: CardLayout): number {
  const rooms = offeredRoomsOf(card);
  const frame = cardFrameHeight(
    card.hotel.photos.length > 0 ? GALLERY_PX : 0,
    headerWithSubtitlePx,
    cardSectionHeight(linePx + smallLinePx),
    ...firstPageOf(rooms, PHOTO_ROW_PX),
    footerPx,
  );
  return frame + followUpsHeight(card, rooms, layout);
}

export const carRentalsHeight = (card: CardOfKind<'car_rentals'>, layout: CardLayout): number =>
  cardFrameHeight(
    cardMeasures.headerPx,
    factsHeight(factRows(carRentalConstraints(card.search))),
    gridHeight(card.rentals.length, card.rentals.some(({ price }) => price.dueAtCounter) ? 4 : 3, layout),
  ) + followUpsHeight(card, card.rentals, layout);

export function carRentalDetailHeight(card: CardOfKind<'car_rental_detail'>, layout: CardLayout): number {
  const { included, price } = card.rental;
  const frame = cardFrameHeight(
    CAR_HEAD_PX,
    factsHeight(included.length > 0 ? 4 : 3),
    cardSectionHeight(linePx),
    ...firstPageOf(card.extras, cardRowHeight(1)),
    cardSectionHeight(price.dueAtCounter ? 2 * linePx + 4 : linePx),
    footerPx,
  );
  return frame + followUpsHeight(card, card.extras, layout);
}

export const carRentalLocationsHeight = ({ search, locations }: CardOfKind<'car_rental_locations'>): number =>
  cardFrameHeight(
    cardMeasures.headerPx,
    factsHeight(factRows(carRentalConstraints(search))),
    ...firstPageOf(locations, PHOTO_ROW_PX),
  ) + (locations.length > CARD_PAGE_SIZE ? followUpPx : 0);

export function carRentalLocationHeight({ location }: CardOfKind<'car_rental_location'>): number {
  const days = location.openingHours?.weekdayDescriptions.length ?? 0;
  return cardFrameHeight(headerWithSubtitlePx, factsHeight(2) + Math.max(0, days - 1) * linePx, footerPx);
}
