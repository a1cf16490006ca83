import { expect, test, vi } from 'vitest';
import { sampleCards } from '../../../card-formats/samples/sampleCards.ts';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { hotelStayKey } from '../../chat/cards/hotels/hotelFacts.ts';
import { chosenRateOf, offeredRatesOf } from './hotels/rates.ts';
import { createBookingRoute } from './hotels/useBookingRoute.ts';
import { asksIn, newestCardBy } from './useTravelDetail.ts';

const asked = (content: string) =>
  ({ id: content, kind: 'message', role: 'user', content }) as TranscriptEntry;
const said = (...cards: object[]) =>
  ({
    id: 'reply',
    kind: 'send-message',
    message: {
      type: 'text',
      content: 'Here',
      cards: { start: 0, length: 4, items: cards.map((card, index) => ({ start: index, length: 1, card })) },
    },
  }) as unknown as TranscriptEntry;

test('a request counts as answered once the Bot has said something after it', () => {
  const entries = [asked('hotel-1'), said(), asked('hotel-1 again'), asked('hotel-2')];
  expect(asksIn(entries, 'hotel-1')).toEqual({ replied: 1, isLast: true });
  expect(asksIn([...entries, said()], 'hotel-1')).toEqual({ replied: 2, isLast: false });
  expect(asksIn([...entries, said()], 'hotel-2')).toEqual({ replied: 1, isLast: true });
});

test('a booking isn’t sent twice at once, and the hotel’s site opens if the Bot doesn’t get it', async () => {
  const answer = Promise.withResolvers<boolean>();
  const sender = vi.fn(() => answer.promise);
  const [openSite, onLanded] = [vi.fn(), vi.fn()];
  const route = createBookingRoute(sender, openSite);
  const booking = {
    key: 'rate-1',
    request: ['Book it', 'Book'],
    siteUrl: 'https://hotel.test',
    onLanded,
  } as const;
  if (route.kind === 'agent') {
    route.send(booking);
    route.send(booking);
  }
  expect(sender).toHaveBeenCalledOnce();
  answer.resolve(false);
  await vi.waitFor(() => expect(openSite).toHaveBeenCalledExactlyOnceWith('https://hotel.test'));
  expect(onLanded).not.toHaveBeenCalled();
});

test('the newest hotel details are taken only from cards about the same stay', () => {
  const detail = sampleCards.hotel_detail;
  const later = { ...detail, goodUntilMs: detail.goodUntilMs - 1 };
  const other = { ...detail, stay: { ...detail.stay, adults: detail.stay.adults + 1 } };
  const find = newestCardBy('hotel_detail', hotelStayKey);
  expect(find([said(detail), said(later), said(other)], hotelStayKey(detail))?.goodUntilMs).toBe(
    later.goodUntilMs,
  );
});

test('the chosen room stays chosen when new prices change its id, and isn’t replaced if it is gone', () => {
  const { rooms } = sampleCards.hotel_detail;
  const [room] = rooms;
  const [rate] = room!.rates;
  const ratesOf = (ids: string[], payment = rate!.payment) =>
    offeredRatesOf({
      rooms: ['Small', 'Large'].map((name, index) => ({
        ...room!,
        name,
        rates: [
          { ...rate!, payment, id: ids[index]!, price: { total: { minor: 100 + index, currency: 'EUR' } } },
        ],
      })),
    });
  const before = ratesOf(['a', 'b']);
  expect(chosenRateOf(before, undefined)?.room.name).toBe('Small');
  for (const after of [ratesOf(['c', 'd']), ratesOf(['b', 'a']), ratesOf(['b', 'a'], 'deposit')])
    expect(chosenRateOf(after, before[1])?.room.name).toBe('Large');
  expect(chosenRateOf(before.slice(0, 1), before[1])).toBeUndefined();
});
