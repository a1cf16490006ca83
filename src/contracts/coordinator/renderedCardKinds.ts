import type { CardKind } from '../../card-formats/resultCard.ts';

/** The cards that the pages can draw; a Bot writes others as plain text. */
export const RENDERED_CARD_KINDS = [
  'weather',
  'places',
  'zell',
  'flights',
  'flight_detail',
  'flight_travelers',
  'hotels',
  'hotel_detail',
  'car_rentals',
  'car_rental_detail',
  'car_rental_locations',
  'car_rental_location',
  'dining',
  'shopping',
  'shipment',
  'purchase',
] as const satisfies readonly CardKind[];
