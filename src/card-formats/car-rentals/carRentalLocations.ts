import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import {
  type Checked,
  distinctBy,
  exactly,
  listOf,
  oneOf,
  optional,
  type ReadBy,
  readerOf,
  record,
  satisfying,
  where,
  wordsUpTo,
} from '../checks/checks.ts';
import { cardId, count, epochMs, geoPoint, shortText, webAddress } from '../checks/commonFields.ts';
import { type PlaceRecord, placeRating, weekdayDescriptions } from '../places/places.ts';
import { CAR_RENTAL_LIMITS as limits } from './carRentalLimits.ts';
import { carSearch, trip } from './carSearch.ts';

const provider = oneOf(['google']);

const counter = record({
  id: cardId,
  name: wordsUpTo(limits.nameChars),
  address: optional(shortText),
  location: geoPoint,
  phone: optional(shortText),
  rating: optional(placeRating),
  ratingCount: optional(count),
  openingHours: optional(record({ weekdayDescriptions })),
  mapsUrl: optional(webAddress),
  websiteUrl: optional(webAddress),
  photos: satisfying((value): value is unknown[] => Array.isArray(value)),
});

/** Counters are drawn like places, but without photos. */
export type CarRentalLocation = PlaceRecord & { location: Checked<typeof geoPoint> };

const normalizeCounter = (given: Checked<typeof counter>): CarRentalLocation =>
  withoutAbsent({
    id: given.id,
    name: given.name,
    address: given.address,
    location: { latitude: given.location.latitude, longitude: given.location.longitude },
    phone: given.phone,
    rating: given.rating,
    ratingCount: given.ratingCount,
    openingHours: given.openingHours && { weekdayDescriptions: given.openingHours.weekdayDescriptions },
    mapsUrl: given.mapsUrl,
    websiteUrl: given.websiteUrl,
    photos: [],
  });

const readManyAsSent = readerOf(
  {
    kind: exactly('car_rental_locations'),
    v: exactly(1),
    provider,
    // Counters have no prices, so a budget would be shown without having been applied.
    search: where(carSearch, ({ budget }) => budget === undefined),
    locations: distinctBy('id', listOf(counter, 1, limits.locations)),
    goodUntilMs: epochMs,
  },
  {
    locations: ({ locations, search }) => locations.length <= search.found,
    goodUntilMs: ({ goodUntilMs, search }) => goodUntilMs > search.searchedAtMs,
  },
);

export function readCarRentalLocationsCard(value: unknown) {
  const card = readManyAsSent(value);
  if (!card) return undefined;
  return { ...card, locations: card.locations.map(normalizeCounter) };
}

const readOneAsSent = readerOf(
  {
    kind: exactly('car_rental_location'),
    v: exactly(1),
    provider,
    trip,
    location: counter,
    checkedAtMs: epochMs,
    goodUntilMs: epochMs,
  },
  { goodUntilMs: ({ goodUntilMs, checkedAtMs }) => goodUntilMs > checkedAtMs },
);

export function readCarRentalLocationCard(value: unknown) {
  const card = readOneAsSent(value);
  if (!card) return undefined;
  return { ...card, location: normalizeCounter(card.location) };
}

export type CarRentalLocationsCard = ReadBy<typeof readCarRentalLocationsCard>;
export type CarRentalLocationCard = ReadBy<typeof readCarRentalLocationCard>;
