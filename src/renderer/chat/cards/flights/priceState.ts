import type { FlightDetailCard, FlightsCard } from '../../../../card-formats/flights/flights.ts';
import type { FlightOffer } from '../../../../card-formats/flights/offer.ts';
import type { TravelMoney } from '../../../../card-formats/money/money.ts';
import { MINUTE_MS } from '../../../../foundation/timing/durations.ts';

/** How long a price is believed when its seller doesn't say. */
const PRICE_LIFE_MS = 30 * MINUTE_MS;

export const hasPriceExpired = (offer: FlightOffer, pricedAtMs: number, nowMs: number): boolean =>
  nowMs >= (offer.expiresAtMs ?? pricedAtMs + PRICE_LIFE_MS);

export const arePricesStale = ({ offers, search }: FlightsCard, nowMs: number): boolean =>
  offers.some((offer) => hasPriceExpired(offer, search.searchedAtMs, nowMs));

export type RepriceState =
  | { kind: 'expired' | 'failed' | 'at_checkout' | 'confirmed' }
  | { kind: 'changed'; previous: TravelMoney; minutes: number | null }
  | { kind: 'good_for'; minutes: number };

export function flightRepriceStateOf(card: FlightDetailCard, nowMs: number): RepriceState {
  const { reprice, offer, previousTotal } = card;
  if (reprice === 'expired' || reprice === 'failed') return { kind: reprice };
  if (hasPriceExpired(offer, card.checkedAtMs, nowMs)) return { kind: 'expired' };
  if (reprice === 'at_checkout') return { kind: reprice };
  const minutes = offer.expiresAtMs === undefined ? null : Math.ceil((offer.expiresAtMs - nowMs) / MINUTE_MS);
  if (reprice === 'changed' && previousTotal) return { kind: 'changed', previous: previousTotal, minutes };
  return minutes === null ? { kind: 'confirmed' } : { kind: 'good_for', minutes };
}
