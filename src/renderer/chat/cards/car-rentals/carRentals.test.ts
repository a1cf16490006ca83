import { expect, test } from 'vitest';
import { carRentalSearchKey } from '../../../../card-formats/car-rentals/carRentalSearchKey.ts';
import type { CarExtra } from '../../../../card-formats/car-rentals/carRentals.ts';
import type { CarSearch } from '../../../../card-formats/car-rentals/carSearch.ts';
import { sampleCards } from '../../../../card-formats/samples/sampleCards.ts';
import { carRentalCharges } from './carRentalFacts.ts';
import { extrasRequest } from './carRequests.ts';

const euros = (minor: number) => ({ minor, currency: 'EUR' });
const dollars = (minor: number) => ({ minor, currency: 'USD' });

// Two days for €70, and €5 at the counter. The seat costs €8 a day, paid at booking.
const sample = sampleCards.car_rental_detail;
const rental = { ...sample.rental, price: { total: euros(7000), dueAtCounter: euros(500) } };
const seat = sample.extras[0]!;

test.each<[string, Partial<CarExtra>, number, number, object[]]>([
  ['that isn’t picked', {}, 0, 7000, [euros(500)]],
  ['charged by day and piece', {}, 2, 10_200, [euros(500)]],
  ['whose price is capped', { total: euros(1000) }, 2, 9000, [euros(500)]],
  ['charged once for the rental', { charge: { amount: euros(800), per: 'rental' } }, 1, 7800, [euros(500)]],
  ['paid at the counter', { payAt: 'counter' }, 1, 7000, [euros(2100)]],
  [
    'in another currency',
    { charge: { amount: dollars(800), per: 'day' } },
    1,
    7000,
    [euros(500), dollars(1600)],
  ],
])('the charges with an extra %s', (_, change, quantity, prepaid, dueAtCounter) => {
  const card = { ...sample, rental, extras: [{ ...seat, ...change }] };
  expect(carRentalCharges(card, new Map([[seat.id, quantity]]))).toMatchObject({
    prepaid: euros(prepaid),
    dueAtCounter,
  });
});

test('the Bot is told which extras are picked, and how many', () => {
  const card = { ...sample, extras: [seat, { ...seat, id: 'chains', label: 'Snow chains' }] };
  expect(extrasRequest(card, new Map([[seat.id, 2]]))).toMatch(new RegExp(`: 2 × ${seat.label}\\.$`));
  expect(extrasRequest(card, new Map([[seat.id, 0]]))).toBeNull();
});

test('a search keeps its key whatever the order of its sizes, and with a radius goes by coordinates', () => {
  const keyOf = (change: Partial<CarSearch>) =>
    carRentalSearchKey({ ...sampleCards.car_rentals.search, ...change });
  expect(keyOf({ sizes: ['mini', 'compact'], found: 9 })).toBe(keyOf({ sizes: ['compact', 'mini'] }));
  expect(keyOf({ budget: { maxTotal: euros(1) } })).not.toBe(keyOf({ budget: { maxPerDay: euros(1) } }));
  expect(keyOf({})).toMatch(/^\["LIS",null,/);
  expect(keyOf({ radiusKm: 5 })).toMatch(/^\[\[38.72,-9.14\],5,/);
});
