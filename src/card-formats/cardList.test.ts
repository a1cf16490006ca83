import { expect, test } from 'vitest';
import { readCardList, readCardListItem } from './cardList.ts';
import { cardListOf, withReadCards } from './entryCards.ts';
import type { CardKind } from './resultCard.ts';
import { changedCard } from './samples/changedCard.ts';
import { sampleCards } from './samples/sampleCards.ts';
import { SAMPLE_TIME_MS } from './samples/travelSamples.ts';

type Change = [CardKind, Record<string, unknown>];
const read = (...change: Change) => readCardListItem({ card: changedCard(...change) });
const euros = (minor: number) => ({ minor, currency: 'EUR' });
const dollars = { minor: 100, currency: 'USD' };
const { flights, hotels, hotel_detail: hotelDetail, weather } = sampleCards;

test.each(Object.values(sampleCards))(
  '$kind is read unchanged, but without unknown top-level fields',
  (card) => {
    const found = readCardListItem({ card: { ...card, unknown: 1 } });
    expect(JSON.stringify(found)).toBe(JSON.stringify({ item: { card }, rewritten: false }));
  },
);

const rate = 'rooms.0.rates.0';
const steps = (...minors: number[]) => ({
  refunds: minors.map((minor, beforeMs) => ({ beforeMs, refund: euros(minor) })),
});

test.each<Change>([
  ['flights', { v: 2 }],
  ['flights', { kind: 'constructor' }],
  ['flights', { 'offers.0.journeys.0.segments.1': flights.offers[0]?.journeys[0]?.segments[0] }],
  ['flights', { 'offers.0.price.taxes': dollars }],
  ['flights', { 'offers.0.price.perPassenger.0.perPerson': dollars }],
  ['flights', { 'offers.0.priceCheck.otherSource': 'airline' }],
  ['flights', { 'offers.0.labels': ['best', 'best'] }],
  ['flights', { 'offers.1': { ...flights.offers[0], id: 'in-no-group' } }],
  ['flights', { 'groups.1': { ...flights.groups[0], ref: 'other', kind: 'dates' } }],
  ['flights', { recommended: ['elsewhere'] }],
  ['flights', { 'search.journeys.0.date': '2027-02-30' }],
  ['flight_detail', { reprice: 'changed' }],
  ['flight_detail', { previousTotal: euros(1) }],
  ['flight_detail', { reprice: 'at_checkout' }],
  ['flight_travelers', { missing: [] }],
  ['flight_travelers', { 'missing.0.traveler': 1 }],
  ['flight_travelers', { profileSaveChecked: false }],
  ['hotels', { 'search.stay.checkOutDate': '2027-04-12' }],
  ['hotels', { 'search.stay.rooms': 3 }],
  ['hotels', { 'search.found': 0 }],
  ['hotels', { 'search.found': 2, 'hotels.1': hotels.hotels[0] }],
  ['hotels', { goodUntilMs: SAMPLE_TIME_MS }],
  ['hotels', { 'hotels.0.expiresAtMs': SAMPLE_TIME_MS }],
  ['hotels', { 'hotels.0.cheapest.perNight': euros(5000) }],
  ['hotels', { 'hotels.0.website': 'javascript:alert(1)' }],
  ['hotels', { 'hotels.0.website': 'https://bank.example@evil.example/' }],
  ['hotel_detail', { 'rooms.1': hotelDetail.rooms[0] }],
  ['hotel_detail', { [`${rate}.cancellation`]: steps(1, 2) }],
  ['hotel_detail', { [`${rate}.cancellation.refunds.0.refund`]: euros(23_999) }],
  ['hotel_detail', { [`${rate}.tax`]: dollars }],
  ['car_rentals', { 'search.place.airportCode': undefined }],
  ['car_rentals', { 'search.radiusKm': 0 }],
  ['car_rentals', { 'rentals.0.vehicle.doors': 1 }],
  ['car_rental_detail', { 'extras.0.charge.amount': dollars }],
  [
    'dining',
    { 'restaurants.0.outcome': { kind: 'card_required', partySize: 2, date: '2027-04-12', time: '19:45' } },
  ],
  ['dining', { 'restaurants.0.address': null }],
  [
    'zell',
    { zell: { view: 'who_to_follow', users: ['ab', 'AB'].map((username) => ({ username, name: 'A' })) } },
  ],
  ['zell', { 'zell.user.username': '../settings' }],
  ['places', { 'places.0.photos': Array(11).fill({ url: 'https://a.example/', authors: [] }) }],
  ['weather', { 'weather.timeZone': 'Mars/Olympus' }],
  ['purchase', { v: '1' }],
  ['shipment', { items: [{}] }],
  ['shopping', { 'products.0.variants.0.offers.0.url': 'file:///etc/passwd' }],
])('%s is refused with %j', (...change) => expect(read(...change)).toBeUndefined());

test.each<[...Change, rewritten: boolean]>([
  ['hotels', { 'hotels.0.expiresAtMs': null }, true],
  ['places', { provider: 'unheard-of' }, true],
  ['places', { 'places.0.photos': undefined }, true],
  ['weather', { 'weather.dateDay': null }, true],
  ['weather', { v: 1 }, false],
  ['flight_travelers', { profileSaveChecked: true }, false],
  ['car_rental_location', { 'location.photos': [1], 'location.location.unknown': 1 }, false],
  ['purchase', { v: 3, orderNumber: null, payment: { method: 'none' }, failure: 'card_challenge' }, false],
  ['shipment', { 'items.0.unknown': 1, tracking: { url: 'nowhere' } }, false],
])('%s is repaired if it has %j', (kind, changes, rewritten) =>
  expect(read(kind, changes)).toStrictEqual({ item: { card: sampleCards[kind] }, rewritten }),
);

test.each<Change>([
  ['flights', { 'offers.0.unknown': 1, 'offers.0.seatsLeft': 999 }],
  ['flight_detail', { reprice: 'changed', previousTotal: euros(1) }],
  ['hotel_detail', { [`${rate}.cancellation`]: steps(2, 1) }],
  ['hotel_detail', { 'rooms.1': { name: 'Sold out', rates: [] } }],
  ['shipment', { 'merchant.name': 'Books.example' }],
  ['car_rental_detail', { 'extras.0.charge.amount': dollars, 'extras.0.payAt': 'counter' }],
  [
    'shipment',
    { tracking: { url: 'https://post.example/1', site: 'post.example' }, expectedDeliveryDate: '2001-01-01' },
  ],
])('%s keeps %j', (...change) => expect(read(...change)?.item.card).toEqual(changedCard(...change)));

const pathsIn = (value: unknown): string[] =>
  typeof value === 'object' && value !== null
    ? Object.entries(value).flatMap(([name, below]) => [
        name,
        ...pathsIn(below).map((path) => `${name}.${path}`),
      ])
    : [];

test('no field value makes a reader throw, and an accepted card reads the same again', () => {
  const deep = JSON.parse(`${'['.repeat(50_000)}${']'.repeat(50_000)}`);
  for (const card of Object.values(sampleCards))
    for (const path of pathsIn(card))
      for (const value of [undefined, null, -1, 1e300, '', '9999-99-99', '__proto__', [], [null], {}, deep]) {
        const item = read(card.kind, { [path]: value })?.item;
        if (item) expect(readCardListItem(item)).toEqual({ item, rewritten: false });
      }
});

const good = { card: weather };
test.each([
  [{ items: [good, { card: {} }, good], start: 0 }, 3],
  [{ items: [good], start: -1 }, 1],
  [{ items: [good], start: '3' }, 1],
  [{ items: [], start: 0 }, 0],
  [[good], 0],
])('a faulty card list is dropped whole, and the message text stays (%#)', (cards, droppedCount) => {
  expect(readCardList(cards)).toEqual({ droppedCount, rewritten: false });
  const entry = { kind: 'send-message', message: { type: 'text', content: '- a', cards } };
  expect(cardListOf(entry)).toBeUndefined();
  expect(withReadCards(entry).message).toStrictEqual({ type: 'text', content: '- a' });
});

test('an entry gives the same card objects each time', () => {
  const entry = {
    kind: 'send-message',
    message: { type: 'text', content: '- a', cards: { items: [good], start: 0 } },
  };
  expect(cardListOf(entry)).toEqual(entry.message.cards);
  expect(cardListOf({ ...entry })).toBe(cardListOf(entry));
});
