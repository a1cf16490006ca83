import type { AlternateOffer, FlightOffer } from '../../../../card-formats/flights/offer.ts';

// LATER(cards): the choice of a booking route on the flight cards.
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
