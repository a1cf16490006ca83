import { text } from '../../../foundation/validate/namedValidators.ts';
import { payloadMatching } from '../../../foundation/validate/payload.ts';
import { rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import type { PlaceDetailsAnswer, PlacesAreaAnswer } from '../cardLookups.ts';
import { cardPosition, entry, sessionId } from '../entryArgs.ts';
import { withoutDemand } from '../methodDeclaration.ts';

interface Place {
  latitude: number;
  longitude: number;
}
const isPlace = (value: unknown): value is Place => {
  const { latitude, longitude } = (value ?? {}) as Partial<Place>;
  return Math.abs(latitude ?? Number.NaN) <= 90 && Math.abs(longitude ?? Number.NaN) <= 180;
};
const area = payloadMatching(
  'places search area',
  (value): value is { southWest: Place; northEast: Place } => {
    const { southWest, northEast } = (value ?? {}) as { southWest?: unknown; northEast?: unknown };
    return isPlace(southWest) && isPlace(northEast) && southWest.latitude <= northEast.latitude;
  },
);

const placesCard = { ...entry, cardIndex: cardPosition('places card index') };

export const placeMethods = {
  searchPlacesArea: withoutDemand<PlacesAreaAnswer>({
    withoutBackend: { answer: { status: 'not_searchable' } },
  }).args({
    ...placesCard,
    area,
    language: rpcOptional(text),
    sessionId,
  }),
  getPlaceDetails: withoutDemand<PlaceDetailsAnswer>({
    withoutBackend: { answer: { status: 'unavailable' } },
  }).args({ ...placesCard, placeId: text, sessionId }),
};
