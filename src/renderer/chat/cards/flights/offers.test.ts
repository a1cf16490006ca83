import { expect, test } from 'vitest';
import { passes } from '../../../../card-formats/checks/checks.ts';
import { offer as validOffer } from '../../../../card-formats/flights/offer.ts';
import { sampleCards } from '../../../../card-formats/samples/sampleCards.ts';
import { withAlternateFare } from './offers.ts';

const { offer } = sampleCards.flight_detail;

test.each([
  [14_900, 'matched', 0],
  [14_000, 'matched', 900],
  [15_000, 'cheaper_elsewhere', -100],
])('switches an offer to an alternate fare of %i', (minor, verdict, deltaMinor) => {
  const price = { total: { minor, currency: 'EUR' }, perPassenger: [] };
  const alternate = {
    id: 'other',
    fare: offer.fare,
    price,
    provenance: { source: 'agency' },
    bookability: 'handoff' as const,
  };
  const switched = withAlternateFare({ ...offer, alternate, seatsLeft: 2, expiresAtMs: 1 }, alternate);
  expect(switched).toStrictEqual({
    ...alternate,
    journeys: offer.journeys,
    labels: [],
    priceCheck: {
      verdict,
      deltaMinor,
      otherSource: 'airline',
      otherTotal: offer.price.total,
      checkedAtMs: offer.priceCheck.checkedAtMs,
    },
  });
  expect(passes(validOffer, switched)).toBe(true);
});
