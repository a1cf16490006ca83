import type { ResultCard } from '../resultCard.ts';
import type { FlightOffer } from './offer.ts';

/** The flights that a card shows, whatever its kind. */
export function offersOn(card: ResultCard): FlightOffer[] {
  if (card.kind === 'flights') return card.offers;
  if (card.kind !== 'flight_detail') return [];
  return [card.offer, ...(card.fareOptions ?? []), ...(card.cheaperOption ? [card.cheaperOption] : [])];
}

/** Whether this is the offer of that id, or the same flights as another source sells them. */
export const isOfferWithId =
  (offerId: string) =>
  ({ id, alternate }: FlightOffer): boolean =>
    id === offerId || alternate?.id === offerId;
