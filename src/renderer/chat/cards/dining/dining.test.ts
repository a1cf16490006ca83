import { afterEach, expect, test, vi } from 'vitest';
import type { Restaurant } from '../../../../card-formats/dining/dining.ts';
import { sampleCards } from '../../../../card-formats/samples/sampleCards.ts';
import { englishTexts } from '../../../../foundation/messages/testing/englishTexts.ts';
import { diningItemView } from './diningFacts.ts';
import { diningTexts } from './diningTexts.ts';

afterEach(() => vi.unstubAllEnvs());

const card = sampleCards.dining;
const restaurant = card.restaurants[0]!;
const table = { partySize: 2, date: '2026-11-20', time: '19:30' };
const hold = { kind: 'card_required', ...table, reserveUrl: 'https://a.example/' } as const;

test.each<[Partial<Restaurant>, boolean, string]>([
  [{}, true, 'times that book'],
  [{}, false, 'times that link'],
  [{ bookable: false }, true, 'times that link, open_yelp'],
  [{ waitlist: { state: 'open' } }, true, 'times that book, join_waitlist'],
  [{ waitlist: { state: 'open' } }, false, 'times that link, open_yelp'],
  [{ slots: [] }, true, 'no_times, open_yelp'],
  [{ slots: [], waitlist: { state: 'closed' } }, true, 'open_yelp'],
  [{ outcome: { kind: 'reserved', ...table } }, true, 'reserved, open_yelp'],
  [{ outcome: { kind: 'waitlisted', partySize: 2 } }, true, 'waitlisted'],
  [{ outcome: hold }, true, 'card_required, finish_on_yelp'],
])('%j, where the Bot may be asked is %s, shows %s', (change, canAsk, shown) => {
  const { times, timesOpenYelp, notice, action } = diningItemView({ ...restaurant, ...change }, card, canAsk);
  const parts = [times.length > 0 && `times that ${timesOpenYelp ? 'link' : 'book'}`, notice?.kind, action];
  expect(parts.filter(Boolean).join(', ')).toBe(shown);
});

test.each(['Pacific/Kiritimati', 'Pacific/Pago_Pago'])(
  'a booking from %s names the restaurant’s own time',
  (zone) => {
    vi.stubEnv('TZ', zone);
    const [prompt] = diningTexts(card, englishTexts).bookRequest(
      { ...restaurant, name: 'Tasca\nAzul' },
      table,
    );
    expect(prompt).toBe('Book Tasca Azul for 2 at 7:30 PM on Fri, Nov 20');
  },
);
