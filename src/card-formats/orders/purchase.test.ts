import { expect, test } from 'vitest';
import { stayProblemOf } from '../hotels/stay.ts';
import { changedCard } from '../samples/changedCard.ts';
import { sampleCards } from '../samples/sampleCards.ts';
import { readBulkPayments } from './payment.ts';
import { readPurchaseCard } from './purchase.ts';
import { PurchaseCardReader } from './purchaseCardReader.ts';

const usd = (amount: number) => ({ amount, currency: 'USD' });
const discount = { kind: 'discount', label: 'Sale', amount: usd(5) };
const flight = {
  flightNumber: 'ZZ412',
  origin: 'AMS',
  destination: 'LIS',
  departsAt: '2027-04-12T08:05',
  arrivesAt: '2027-04-12T10:05',
  durationMinutes: 180,
};
const none = undefined;

test.each<[string, (reader: PurchaseCardReader) => unknown, strict: unknown, lenient: unknown]>([
  ['a sloppy currency', (reader) => reader.money('m', { amount: 1, currency: 'usd ' }), usd(1), none],
  ['a third decimal', (reader) => reader.money('m', usd(10.005)), none, usd(10.005)],
  [
    'another currency than the total’s',
    (reader) => Object.assign(reader, { currency: 'EUR' }).money('m', usd(1)),
    none,
    usd(1),
  ],
  ['a positive discount', (reader) => reader.charge('c', discount)?.amount, usd(-5), none],
  [
    'a negative tax',
    (reader) => reader.charge('c', { ...discount, kind: 'tax', amount: usd(-1) }),
    none,
    none,
  ],
  ['a negative item', (reader) => reader.item('i', { title: 'Mug', amount: usd(-1) }), none, none],
  [
    'decoration in a text',
    (reader) => reader.displayText('t', '⭐ **Mug** #2', 20, 'required'),
    'Mug #2',
    '⭐ **Mug** #2',
  ],
  [
    'a site in wide letters',
    (reader) => reader.plainText('t', 'ａ.ｃｏｍ', 20, 'required'),
    none,
    'ａ.ｃｏｍ',
  ],
  ['an address without a name', (reader) => reader.shipToLine(', 1 Main St'), none, none],
  [
    'a flight with a bad carrier',
    (reader) => reader.flight('f', { ...flight, operatedBy: 'Heron' }),
    none,
    none,
  ],
  [
    'a failed promo that saved',
    (reader) => reader.promo({ outcome: 'none_worked', saved: usd(1) }),
    none,
    none,
  ],
  [
    'a gift on a flight',
    (reader) => reader.gift({ recipientName: 'A', giftReceipt: true }, false),
    none,
    none,
  ],
])('a purchase with %s is read by the strict and the lenient rules', (_, read, inStrict, inLenient) => {
  for (const [strict, wanted] of [
    [true, inStrict],
    [false, inLenient],
  ] as const) {
    const reader = new PurchaseCardReader({ strict });
    expect(read(reader)).toEqual(wanted);
    expect(reader.errors).toHaveLength(wanted === none ? 1 : 0);
  }
});

const paid = {
  payment: { method: 'link', brand: 'Visa', last4: '4242' },
  contact: { email: 'robin@example.com', phone: '+14155550100' },
  manageUrl: 'https://a.example/',
};

test('a failed purchase never shows as paid', () => {
  expect(readPurchaseCard(changedCard('purchase', paid))).toMatchObject(paid);
  const failed = { outcome: 'failed', failure: 'card_challenge' };
  expect(readPurchaseCard(changedCard('purchase', { ...paid, ...failed }))).toEqual(
    changedCard('purchase', { ...failed, total: none }),
  );
});

test('a stay is checked against the total, and is dropped if there are flights', () => {
  const refunds = [{ beforeMs: 7, refund: { minor: 2450, currency: 'EUR' } }];
  const stay = {
    hotel: { name: 'Casa' },
    stay: sampleCards.hotel_detail.stay,
    roomName: 'Double',
    beds: [],
    board: 'room_only',
    cancellation: { refunds },
    source: { provider: 'a' },
  };
  const stayWith = (changes: object) => readPurchaseCard(changedCard('purchase', { stay, ...changes }))?.stay;
  expect(stayWith({})?.cancellation).toEqual({ refunds, freeUntilMs: 7 });
  expect(stayWith({ 'total.amount': 24 })).toBeUndefined();
  expect(stayWith({ flights: [flight] })).toBeUndefined();
  expect(stayProblemOf({ ...stay, cancellation: { refunds, freeUntilMs: 7 } })).toBe('cancellation');
  expect(stayProblemOf({ ...stay, hotel: {} })).toBe('hotel.name');
});

test('one bad payment makes a whole bulk payment invalid', () => {
  const one = { payee: 'A', amount: usd(1), site: 'a.example' };
  expect(readBulkPayments([one, one], 'USD')).toEqual([one, one]);
  for (const bad of [
    { memo: 'x'.repeat(200) },
    { amount: usd(0) },
    { amount: { amount: 1, currency: 'EUR' } },
    { site: '' },
  ])
    expect(readBulkPayments([one, one, { ...one, ...bad }], 'USD')).toBeUndefined();
});
