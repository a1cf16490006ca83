import type { FlightOffer } from '../../../../card-formats/flights/offer.ts';
import type { TravelMoney } from '../../../../card-formats/money/money.ts';

export type OfferBadge =
  | { kind: 'best' | 'fastest' }
  | { kind: 'cheapest'; nonstop: boolean }
  /** Signed: more than the reference offer, or less. */
  | { kind: 'delta'; price: TravelMoney | null; durationMin: number | null };

export type OfferBadges = ReadonlyMap<string, OfferBadge>;

/** A smaller difference in travel time is no reason to choose. */
const LEAST_DELTA_MIN = 15;

export const priceOf = (offer: FlightOffer): number => offer.price.total.minor;
const durationOf = (offer: FlightOffer) =>
  offer.journeys.reduce((sum, { durationMin }) => sum + durationMin, 0);
const isNonstop = (offer: FlightOffer) => offer.journeys.every(({ stops }) => stops === 0);

/** The lowest offer; the first of several equal ones. */
export const lowestBy = (offers: readonly FlightOffer[], measure: (offer: FlightOffer) => number) =>
  offers.toSorted((a, b) => measure(a) - measure(b))[0];

/** One badge an offer: best goes before cheapest, and cheapest before fastest. */
export function flightDefaultTabBadges(
  offers: readonly FlightOffer[],
  pool: readonly FlightOffer[],
  bestId: string | undefined,
): OfferBadges {
  const badges = new Map<string, OfferBadge>();
  const best = offers.find(({ id }) => id === bestId);
  if (best) badges.set(best.id, { kind: 'best' });
  if (pool.length < 2) return badges;
  const onTab = (offer: FlightOffer | undefined) => offers.find(({ id }) => id === offer?.id);

  const comparable = pool.filter(({ fare }) => fare.cabin === offers[0]?.fare.cabin);
  const overall = onTab(lowestBy(comparable, priceOf));
  const cheapest = overall ?? onTab(lowestBy(comparable.filter(isNonstop), priceOf));
  if (comparable.length > 1 && cheapest && (!best || priceOf(cheapest) < priceOf(best)))
    badges.set(cheapest.id, { kind: 'cheapest', nonstop: !overall || comparable.every(isNonstop) });

  const fastest = onTab(lowestBy(pool, durationOf));
  if (fastest && offers.every((offer) => !badges.has(offer.id) || durationOf(fastest) < durationOf(offer)))
    badges.set(fastest.id, { kind: 'fastest' });
  return badges;
}

export function deltaBadgesOf(
  offers: readonly FlightOffer[],
  reference: FlightOffer | undefined,
): OfferBadges {
  const badges = new Map<string, OfferBadge>();
  if (!reference) return badges;
  for (const offer of offers) {
    const [minor, minutes] = [priceOf(offer) - priceOf(reference), durationOf(offer) - durationOf(reference)];
    const price = minor === 0 ? null : { ...offer.price.total, minor };
    const durationMin = Math.abs(minutes) < LEAST_DELTA_MIN ? null : minutes;
    if (price || durationMin) badges.set(offer.id, { kind: 'delta', price, durationMin });
  }
  return badges;
}
