import { isWholeNumberIn } from '../foundation/validate/bounded.ts';
import { isKeyOf, isUnknownRecord } from '../foundation/validate/records.ts';
import { readCarRentalLocationCard, readCarRentalLocationsCard } from './car-rentals/carRentalLocations.ts';
import { readCarRentalDetailCard, readCarRentalsCard } from './car-rentals/carRentals.ts';
import { dropNullFields } from './checks/dropNullFields.ts';
import { readDiningCard } from './dining/dining.ts';
import { readFlightDetailCard, readFlightsCard } from './flights/flights.ts';
import { readFlightTravelersCard } from './flights/flightTravelers.ts';
import { readHotelDetailCard, readHotelsCard } from './hotels/hotels.ts';
import { readPurchaseCard } from './orders/purchase.ts';
import { readPlacesCard } from './places/places.ts';
import type { CardKind, CardOfKind, ResultCard } from './resultCard.ts';
import { readShipmentCard } from './shipments/shipment.ts';
import { readStoredShoppingCard } from './shopping/shopping.ts';
import { readWeatherCard } from './weather/weather.ts';
import { readZellCard } from './zell/zell.ts';

export interface CardListItem {
  card: ResultCard;
}

/** Stands in for the markdown list that begins at `start` in the message's content. */
export interface CardList {
  items: CardListItem[];
  start: number;
}

type KindReader<Card> = (value: Record<string, unknown>) => { card: Card; rewritten: boolean } | undefined;

const asSent =
  <Card>(read: (value: unknown) => Card | undefined): KindReader<Card> =>
  (value) => {
    const card = read(value);
    return card === undefined ? undefined : { card, rewritten: false };
  };

const withoutNulls =
  <Card>(read: (value: unknown) => Card | undefined): KindReader<Card> =>
  (given) => {
    const { value, removed } = dropNullFields(given);
    const card = read(value);
    return card === undefined ? undefined : { card, rewritten: removed };
  };

const READERS: { [Kind in CardKind]: KindReader<CardOfKind<Kind>> } = {
  dining: asSent(readDiningCard),
  shopping: asSent(readStoredShoppingCard),
  shipment: asSent(readShipmentCard),
  purchase: asSent(readPurchaseCard),
  weather: readWeatherCard,
  places: readPlacesCard,
  flights: withoutNulls(readFlightsCard),
  flight_detail: withoutNulls(readFlightDetailCard),
  flight_travelers: withoutNulls(readFlightTravelersCard),
  hotels: withoutNulls(readHotelsCard),
  hotel_detail: withoutNulls(readHotelDetailCard),
  car_rentals: withoutNulls(readCarRentalsCard),
  car_rental_detail: withoutNulls(readCarRentalDetailCard),
  car_rental_locations: withoutNulls(readCarRentalLocationsCard),
  car_rental_location: withoutNulls(readCarRentalLocationCard),
  zell: withoutNulls(readZellCard),
};

/** Unknown fields are walked and passed on, so endless nesting in one would overflow the stack. */
const MAX_DEPTH = 32;

const isWithinDepth = (value: unknown, depth: number): boolean =>
  typeof value !== 'object' ||
  value === null ||
  (depth > 0 && Object.values(value).every((below) => isWithinDepth(below, depth - 1)));

export function readCardListItem(value: unknown): { item: CardListItem; rewritten: boolean } | undefined {
  if (!isUnknownRecord(value) || !isUnknownRecord(value.card)) return undefined;
  const { kind } = value.card;
  if (!isKeyOf(READERS, kind) || !isWithinDepth(value.card, MAX_DEPTH)) return undefined;
  const read = READERS[kind](value.card);
  return read && { item: { card: read.card }, rewritten: read.rewritten };
}

/** A list is shown whole or not at all: its cards take the place of all the prose from `start` on. */
export function readCardList(value: unknown): { list?: CardList; droppedCount: number; rewritten: boolean } {
  const { items, start }: Record<string, unknown> = isUnknownRecord(value) ? value : {};
  const given: unknown[] = Array.isArray(items) ? items : [];
  const read = given.flatMap((item) => readCardListItem(item) ?? []);
  const rewritten = read.some((each) => each.rewritten);
  if (!isWholeNumberIn(start, 0) || read.length === 0 || read.length < given.length)
    return { droppedCount: given.length, rewritten };
  return { list: { items: read.map(({ item }) => item), start }, droppedCount: 0, rewritten };
}
