import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import {
  type Check,
  type Checked,
  distinctBy,
  flag,
  listOf,
  numberIn,
  oneOf,
  optional,
  passes,
  record,
  wholeNumberIn,
} from '../checks/checks.ts';
import { cardId, count, epochMs, geoPoint, shortText, webAddress } from '../checks/commonFields.ts';
import { dropNullFields } from '../checks/dropNullFields.ts';

export const PLACES_LIMITS = { places: 20, photos: 10, authors: 5, types: 30, attributions: 10 } as const;

const provider = oneOf(['google', 'yelp', 'mapbox']);
const layout = oneOf(['list', 'carousel']);
const utcOffset = optional(wholeNumberIn(-18 * 60, 18 * 60));
const names = optional(listOf(shortText, 0, PLACES_LIMITS.types));

export const placeRating = numberIn(0, 5);
export const weekdayDescriptions = listOf(shortText, 0, 7);

export const placeAuthor = record({
  name: shortText,
  avatarUrl: optional(webAddress),
  profileUrl: optional(webAddress),
});
export const placePhoto = record({
  url: webAddress,
  authors: listOf(placeAuthor, 0, PLACES_LIMITS.authors),
  mapsUrl: optional(webAddress),
});

const place = record({
  id: cardId,
  name: shortText,
  address: optional(shortText),
  phone: optional(shortText),
  rating: optional(placeRating),
  ratingCount: optional(count),
  priceLevel: optional(wholeNumberIn(0, 4)),
  openingHours: optional(
    record({
      weekdayDescriptions,
      openNow: optional(flag),
      nextOpenTimeMs: optional(epochMs),
      nextOpenUtcOffsetMinutes: utcOffset,
      nextCloseTimeMs: optional(epochMs),
      nextCloseUtcOffsetMinutes: utcOffset,
    }),
  ),
  utcOffsetMinutes: utcOffset,
  location: optional(geoPoint),
  mapsUrl: optional(webAddress),
  websiteUrl: optional(webAddress),
  primaryType: optional(shortText),
  types: names,
  category: optional(
    record({
      kind: oneOf(['outdoors', 'food', 'sweets', 'arts', 'landmark', 'shopping', 'nightlife', 'other']),
      type: optional(shortText),
    }),
  ),
  categoryNames: names,
  photos: listOf(placePhoto, 0, PLACES_LIMITS.photos),
  attributions: optional(
    listOf(record({ name: shortText, url: optional(webAddress) }), 0, PLACES_LIMITS.attributions),
  ),
});
export type PlaceRecord = Checked<typeof place>;

const placeList = distinctBy('id', listOf(place, 0, PLACES_LIMITS.places));
const mapSearch = record({
  query: shortText,
  area: optional(record({ southWest: geoPoint, northEast: geoPoint })),
});

export interface PlacesCard {
  kind: 'places';
  provider?: Checked<typeof provider>;
  layout?: Checked<typeof layout>;
  places: PlaceRecord[];
  search?: Checked<typeof mapSearch>;
}

/** The same object when there is nothing to mend. */
function normalizePlace(given: unknown): unknown {
  const { value } = dropNullFields(given);
  return isUnknownRecord(value) && value.photos === undefined ? { ...value, photos: [] } : value;
}

/** A bad provider, layout or search is dropped; a bad place refuses the card. */
export function readPlacesCard(
  value: Record<string, unknown>,
): { card: PlacesCard; rewritten: boolean } | undefined {
  const given = value.places;
  if (!Array.isArray(given)) return undefined;
  const places: unknown = given.map(normalizePlace);
  if (!passes(placeList, places)) return undefined;
  const kept = <Value>(check: Check<Value>, field: unknown) => (passes(check, field) ? field : undefined);
  const card: PlacesCard = withoutAbsent({
    kind: 'places' as const,
    provider: kept(provider, value.provider),
    layout: kept(layout, value.layout),
    places,
    search: kept(mapSearch, value.search),
  });
  const rewritten =
    places.some((each, index) => each !== given[index]) ||
    (['provider', 'layout', 'search'] as const).some((name) => card[name] !== value[name]);
  return { card, rewritten };
}

export const placesCardMode = (card: PlacesCard): Checked<typeof layout> => card.layout ?? 'carousel';

export const placesCardShowsPhotos = (card: PlacesCard): boolean =>
  card.places.some(({ photos }) => photos.length > 0);
