import { cardListOf } from '../../../card-formats/entryCards.ts';
import { readFlightTravelersReply } from '../../../card-formats/flights/flightTravelersReply.ts';
import { minorDigitsOf, type TravelMoney } from '../../../card-formats/money/money.ts';
import type { Order } from '../../../card-formats/orders/order.ts';
import type { ResultCard } from '../../../card-formats/resultCard.ts';
import { sumOf } from '../../../foundation/sumOf.ts';
import type { Turn } from '../../scripted-bot/turn.ts';
import { sites } from '../../sites/pages.ts';
import { type OrderDraft, travelersOf } from './buyer.ts';

const commerceMoneyOf = ({ minor, currency }: TravelMoney) => ({
  amount: minor / 10 ** minorDigitsOf(currency),
  currency,
});

const cardsOf = (turn: Turn): ResultCard[] =>
  turn.transcript.record.rows
    .flatMap(({ entry }) => cardListOf(entry)?.items ?? [])
    .map(({ card }) => card)
    .toReversed();

const PRICE = String.raw`\D*?(?<price>[\d,]+(?:\.\d+)?) (?<currency>[A-Z]{3})`;
const BUY = new RegExp(String.raw`^Buy (?<title>.+) from (?<seller>.+) for ${PRICE}\n(?<url>\S+)`, 'u');
const STORE = /^Store \d+: (?<seller>.+?)(?: \((?<host>[^()]+)\))?$/u;
const ITEM = new RegExp(String.raw`^- (?<count>\d+) × (?<title>.+), ${PRICE} each$`, 'u');

const amountOf = (price = '') => Number(price.replaceAll(',', ''));
const cents = (amount: number) => Math.round(amount * 100) / 100;

/** What the request to buy a product names. */
export function productOrderOf(prompt: string): OrderDraft | undefined {
  const { title = '', seller = '', price, currency = '', url = '' } = BUY.exec(prompt)?.groups ?? {};
  if (!url) return undefined;
  const amount = { amount: amountOf(price), currency };
  return {
    merchant: { name: seller, url },
    items: [{ title, amount }],
    charges: [],
    total: amount,
  };
}

/** What the cart's request lists: one order for a single store, else one payment for each. An order has one currency. */
export function cartOrderOf(prompt: string): OrderDraft | undefined {
  const stores: { seller: string; url: string; items: Order['items'] }[] = [];
  for (const line of prompt.split('\n')) {
    const { seller, host } = STORE.exec(line)?.groups ?? {};
    if (seller) stores.push({ seller, url: `https://${host ?? 'shop.example.test'}/checkout`, items: [] });
    const { count, title, price, currency = '' } = ITEM.exec(line)?.groups ?? {};
    const quantity = Number(count);
    if (title)
      stores.at(-1)?.items.push({
        title,
        quantity,
        amount: { amount: cents(amountOf(price) * quantity), currency },
      });
  }
  const [first] = stores;
  const [currency, another] = new Set(
    stores.flatMap(({ items }) => items.map(({ amount }) => amount.currency)),
  );
  if (!first || !currency || another) return undefined;
  const sumOfItems = (items: Order['items']) => cents(sumOf(items.map(({ amount }) => amount.amount)));
  const total = { amount: sumOfItems(stores.flatMap(({ items }) => items)), currency };
  if (stores.length === 1)
    return {
      merchant: { name: first.seller, url: first.url },
      items: first.items,
      charges: [],
      total,
    };
  return {
    merchant: { name: `${stores.length} stores`, url: first.url },
    requiresShipping: false,
    items: [],
    charges: [],
    total,
    bulkPayments: stores.map(({ seller, url, items }) => ({
      payee: seller,
      memo: items
        .map(({ title }) => title)
        .join(', ')
        .slice(0, 140),
      amount: { amount: sumOfItems(items), currency },
      site: url,
    })),
  };
}

const siteNamed = (name: string) => Object.keys(sites).find((label) => sites[label]?.name === name);

/** The offer that the travelers' details were asked for. */
export function flightOrderOf(turn: Turn): OrderDraft | undefined {
  const reply = readFlightTravelersReply(turn.prompt.text);
  if (!reply) return undefined;
  for (const card of cardsOf(turn)) {
    if (card.kind !== 'flight_detail') continue;
    const offer = [card.offer, ...(card.fareOptions ?? [])].find(({ id }) => id === reply.offerId);
    const segments = offer?.journeys.flatMap((journey) => journey.segments) ?? [];
    const [first] = segments;
    if (!offer || !first) continue;
    const total = commerceMoneyOf(offer.price.total);
    const { email, phone } = reply.travelers[0] ?? {};
    const nameIn = (index: number) => {
      const { givenName = '', familyName = '' } =
        reply.travelers.find(({ traveler }) => traveler === index) ?? {};
      return `${givenName} ${familyName}`.trim();
    };
    return {
      merchant: {
        name: first.marketing.name,
        url: `https://${siteNamed(first.marketing.name)}.example.test/book`,
      },
      items: [],
      charges: [],
      total,
      flights: segments.map((segment) => ({
        flightNumber: `${segment.marketing.iata} ${segment.flightNumber}`,
        origin: segment.origin.iata,
        destination: segment.destination.iata,
        departsAt: segment.departLocal,
        arrivesAt: segment.arriveLocal,
        durationMinutes: segment.durationMin,
      })),
      fare: offer.fare,
      travelers: travelersOf(turn.account, card.search.passengers.adults).map(
        (name, index) => nameIn(index) || name,
      ),
      ...(email && phone && { contact: { email, phone } }),
      priceExpiresAtMs: offer.expiresAtMs,
    };
  }
  return undefined;
}

const BOOKING = /<hotel_booking_request>\{"v":1,"hotelRef":"([^"]+)","rateRef":"([^"]+)"/;

export function stayOrderOf(turn: Turn): OrderDraft | undefined {
  const [, hotelRef, rateRef] = BOOKING.exec(turn.prompt.text) ?? [];
  for (const card of cardsOf(turn)) {
    if (card.kind !== 'hotel_detail' || card.hotel.id !== hotelRef) continue;
    const room = card.rooms.find(({ rates }) => rates.some(({ id }) => id === rateRef));
    const rate = room?.rates.find(({ id }) => id === rateRef);
    if (!room || !rate) continue;
    const { name, address, geo, starRating, photos, checkInAfter, checkOutBefore, source } = card.hotel;
    return {
      merchant: {
        name,
        url: card.hotel.website ?? 'https://stays.example.test',
        logoUrl: card.hotel.logoUrl,
      },
      items: [],
      charges: [],
      total: commerceMoneyOf(rate.price.total),
      priceExpiresAtMs: rate.expiresAtMs,
      stay: {
        hotel: { name, address, geo, starRating, photo: photos[0], checkInAfter, checkOutBefore },
        stay: card.stay,
        roomName: room.name,
        beds: room.beds ?? [],
        board: rate.board,
        cancellation: rate.cancellation,
        source,
      },
    };
  }
  return undefined;
}
