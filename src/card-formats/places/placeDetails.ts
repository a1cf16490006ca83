import { type Checked, distinctBy, listOf, optional, passes, record } from '../checks/checks.ts';
import { cardId, epochMs, longText, webAddress } from '../checks/commonFields.ts';
import { dropNullFields } from '../checks/dropNullFields.ts';
import { PLACES_LIMITS, placeAuthor, placePhoto, placeRating } from './places.ts';

const MAX_REVIEWS = 10;

const review = record({
  id: cardId,
  author: placeAuthor,
  rating: optional(placeRating),
  text: longText,
  createdAtMs: optional(epochMs),
  url: optional(webAddress),
});
export type PlaceReview = Checked<typeof review>;

/** What the backend adds to a place of a card, when its page is opened. */
const placeDetails = record({
  summary: optional(longText),
  photos: optional(listOf(placePhoto, 0, PLACES_LIMITS.photos)),
  reviews: optional(distinctBy('id', listOf(review, 0, MAX_REVIEWS))),
  yelpUrl: optional(webAddress),
});
export type PlaceDetails = Checked<typeof placeDetails>;

export function readPlaceDetailsRecord(given: unknown): PlaceDetails | undefined {
  const { value } = dropNullFields(given);
  return passes(placeDetails, value) ? value : undefined;
}
