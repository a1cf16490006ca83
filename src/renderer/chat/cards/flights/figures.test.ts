import { expect, test } from 'vitest';
import type { FlightDetailCard } from '../../../../card-formats/flights/flights.ts';
import { SAMPLE_TIME_MS } from '../../../../card-formats/samples/travelSamples.ts';
import { sampleCards } from '../../../../card-formats/samples/sampleCards.ts';
import { texts } from '../../../platform/messages/activeCatalog.ts';
import { formatFlightContactPhone } from './contactPhone.ts';
import { fareRulesNote } from './fareTexts.ts';
import { flightJourneyRow } from './journeys.ts';
import { flightPerPersonFare } from './offers.ts';
import { flightRepriceStateOf } from './priceState.ts';

const card = sampleCards.flight_detail;
const euros = (minor: number) => ({ minor, currency: 'EUR' });

test.each<[FlightDetailCard['reprice'], number, object]>([
  ['confirmed', 30_000, { kind: 'good_for', minutes: 1 }],
  ['confirmed', 0, { kind: 'expired' }],
  ['at_checkout', 0, { kind: 'expired' }],
  ['failed', 0, { kind: 'failed' }],
  ['changed', 61_000, { kind: 'changed', previous: euros(1), minutes: 2 }],
])('the state of a price that is %s with %i ms left', (reprice, leftMs, state) => {
  const offer = { ...card.offer, expiresAtMs: SAMPLE_TIME_MS + leftMs };
  expect(flightRepriceStateOf({ ...card, offer, reprice, previousTotal: euros(1) }, SAMPLE_TIME_MS)).toEqual(
    state,
  );
});

const adults = { type: 'adult' as const, count: 2, perPerson: euros(120) };
test.each([
  ['splits evenly', 300, [], 0, { per: 'person', amount: euros(150) }],
  ['leaves a remainder', 301, [], 0, undefined],
  ['includes a child', 300, [], 1, undefined],
  [
    'is itemised',
    300,
    [adults, { type: 'child' as const, count: 1 }],
    1,
    { per: 'adult', amount: euros(120) },
  ],
  ['is itemised for other people', 300, [adults], 1, undefined],
])('the share of a total that %s', (_, minor, perPassenger, children, share) =>
  expect(
    flightPerPersonFare({ total: euros(minor), perPassenger }, { adults: 2, children, infantsOnLap: 0 }),
  ).toEqual(share),
);

test('a flight across the date line lands the day before, by the airports’ clocks', () => {
  const rows = card.offer.journeys.map((journey) =>
    flightJourneyRow(
      { ...journey, departLocal: '2027-01-01T00:55', arriveLocal: '2026-12-31T13:00' },
      0,
      'de',
    ),
  );
  expect(rows).toMatchObject([{ departClock: '0:55', arriveClock: '13:00', dayOffset: -1 }]);
});

test.each([
  ['unknown', 'unknown', ''],
  [0, 0, ' · Personal item only'],
  ['unknown', 1, ' · Carry-on: check with the airline, 1 checked bag'],
] as const)('the note on unknown fare rules with bags %s and %s', (carryOn, checked, bags) => {
  const flexibility = { refund: 'unknown', change: 'unknown' } as const;
  const fare = {
    ...card.offer.fare,
    flexibility,
    bags: [{ passengerType: 'adult' as const, carryOn, checked }],
  };
  expect(fareRulesNote({ ...card.offer, fare }, texts.get())).toBe(
    `Fare rules set by Heron Air; check before paying${bags}`,
  );
});

test.each([
  ['+14155550123', '+1 415-555-0123'],
  ['+447700900123', '+44 770 090 0123'],
  ['+29012345', '+290 123 45'],
  ['+12345', '+12345'],
  ['00447700900123', '00447700900123'],
])('the phone number %s is shown as %s', (phone, shown) =>
  expect(formatFlightContactPhone(phone)).toBe(shown),
);
