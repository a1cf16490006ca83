import { afterEach, expect, test, vi } from 'vitest';
import { sampleCards } from '../../../../card-formats/samples/sampleCards.ts';
import { pageTexts } from '../../../../foundation/messages/pageTexts.ts';
import { createTexts } from '../../../../foundation/messages/texts.ts';
import { offeredRoomsOf } from './hotelFacts.ts';
import { hotelSearchFacts } from './hotelSearchFacts.ts';

afterEach(() => vi.unstubAllEnvs());

const englishTexts = createTexts([pageTexts]);
const { search } = sampleCards.hotels;
const rowsOf = (change: Partial<typeof search>) =>
  hotelSearchFacts({ ...search, ...change }, englishTexts).map(({ value }) =>
    (value as string).replace(/\s/g, ' '),
  );

test.each(['Pacific/Kiritimati', 'Pacific/Pago_Pago'])(
  'the stay has the hotel’s dates for a viewer in %s',
  (zone) => {
    vi.stubEnv('TZ', zone);
    expect(rowsOf({})).toEqual(['\u2068Lisbon\u2069 · within 5 km', 'Apr 12 – 14 · 2 nights', '2 adults']);
  },
);

test('children, rooms and constraints are shown, in a currency without cents too', () => {
  const rows = rowsOf({
    stay: { ...search.stay, rooms: 2, childAges: [4] },
    budget: { maxPerNight: { minor: 15_000, currency: 'JPY' } },
    freeCancellationOnly: true,
  });
  expect(rows.slice(2)).toEqual([
    '2 adults and 1 child · 2 rooms',
    'Up to ¥15,000 a night · Free cancellation only',
  ]);
});

test('a sold-out rate is never the lowest, and a room with no other is not offered', () => {
  const card = sampleCards.hotel_detail;
  const rate = (id: string, minor: number, quantityAvailable: number) => ({
    ...card.rooms[0]!.rates[0]!,
    id,
    quantityAvailable,
    price: { total: { minor, currency: 'EUR' } },
  });
  const rooms = [
    { name: 'Suite', rates: [rate('dear', 900, 1), rate('gone', 100, 0), rate('fair', 800, 1)] },
    { name: 'Single', rates: [rate('also-gone', 100, 0)] },
    { name: 'Double', rates: [rate('low', 500, 1)] },
  ];
  expect(offeredRoomsOf({ ...card, rooms }).map(({ lowest }) => lowest.id)).toEqual(['low', 'fair']);
});
