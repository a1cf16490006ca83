import type { FlightSearch } from '../../../../card-formats/flights/flightSearch.ts';
import type { AlternateOffer, FlightOffer } from '../../../../card-formats/flights/offer.ts';
import type { TravelMoney } from '../../../../card-formats/money/money.ts';

/** The same flights as the other source sells them; the price check now compares with the first source. */
export function withAlternateFare(offer: FlightOffer, alternate: AlternateOffer): FlightOffer {
  const { alternate: _alternate, expiresAtMs: _expiresAtMs, seatsLeft: _seatsLeft, ...flights } = offer;
  const { id, fare, price, provenance, bookability, expiresAtMs } = alternate;
  const deltaMinor = offer.price.total.minor - price.total.minor;
  return {
    ...flights,
    id,
    fare,
    price,
    provenance,
    bookability,
    ...(expiresAtMs !== undefined && { expiresAtMs }),
    priceCheck: {
      verdict: deltaMinor < 0 ? 'cheaper_elsewhere' : 'matched',
      otherSource: offer.provenance.source,
      otherTotal: offer.price.total,
      deltaMinor,
      checkedAtMs: offer.priceCheck.checkedAtMs,
    },
    labels: [],
  };
}

/** The ways to buy these flights; none when there is nothing to choose. */
export const bookingRoutesOf = (offer: FlightOffer): FlightOffer[] =>
  offer.alternate ? [offer, withAlternateFare(offer, offer.alternate)] : [];

type Passengers = FlightSearch['passengers'];

export const travelerCountOf = ({ adults, children, infantsOnLap }: Passengers): number =>
  adults + children + infantsOnLap;

export function flightPerPersonFare(
  { total, perPassenger }: FlightOffer['price'],
  passengers: Passengers,
): { per: 'person' | 'adult'; amount: TravelMoney } | undefined {
  const count = travelerCountOf(passengers);
  if (count <= 1) return undefined;
  if (perPassenger.length === 0)
    return passengers.adults === count && total.minor % count === 0
      ? { per: 'person', amount: { ...total, minor: total.minor / count } }
      : undefined;
  const searched = {
    adult: passengers.adults,
    child: passengers.children,
    infant_on_lap: passengers.infantsOnLap,
  };
  const agrees =
    perPassenger.every((entry) => entry.count === searched[entry.type]) &&
    perPassenger.reduce((sum, entry) => sum + entry.count, 0) === count;
  const amount = perPassenger.find(({ type }) => type === 'adult')?.perPerson;
  return agrees && amount ? { per: perPassenger.length === 1 ? 'person' : 'adult', amount } : undefined;
}
