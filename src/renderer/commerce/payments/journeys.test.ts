import { expect, test } from 'vitest';
import { priceLinesOf } from './ChargesList.tsx';
import { journeysOf } from './journeys.tsx';

const leg = (origin: string, destination: string, departsAt: string, arrivesAt: string) => ({
  flightNumber: 'ZZ 1',
  origin,
  destination,
  departsAt,
  arrivesAt,
  durationMinutes: 60,
});

test('connecting flights form one journey, and the return flight another', () => {
  const legs = [
    leg('BRS', 'MAD', '2030-05-01T22:00', '2030-05-02T00:30'),
    leg('MAD', 'OPO', '2030-05-02T09:00', '2030-05-02T10:00'),
    leg('OPO', 'BRS', '2030-05-09T09:00', '2030-05-09T11:00'),
  ];
  expect(journeysOf(legs)).toEqual([legs.slice(0, 2), legs.slice(2)]);
  const dayTrip = [
    leg('BRS', 'MAD', '2030-05-01T06:00', '2030-05-01T08:30'),
    leg('MAD', 'OPO', '2030-05-01T09:00', '2030-05-01T10:00'),
    leg('OPO', 'BRS', '2030-05-01T18:00', '2030-05-01T20:00'),
  ];
  expect(journeysOf(dayTrip)).toEqual([dayTrip.slice(0, 2), dayTrip.slice(2)]);
});

test('items paid for besides the flights are listed in the price breakdown', () => {
  const amount = { amount: 20, currency: 'EUR' };
  const trip = {
    flights: [leg('BRS', 'OPO', '2030-05-01T09:00', '2030-05-01T11:00')],
    items: [{ title: 'Seat', quantity: 2, amount }],
    charges: [{ kind: 'fee', label: 'Booking', amount } as const],
  };
  expect(priceLinesOf(trip).map(({ label }) => label)).toEqual(['2 × Seat', 'Booking']);
  expect(priceLinesOf({ ...trip, flights: undefined }).map(({ label }) => label)).toEqual(['Booking']);
});
