import { expect, test } from 'vitest';
import { englishTexts } from '../../foundation/messages/testing/englishTexts.ts';
import type { DiningOutcome } from './dining.ts';
import { diningTextContext, reservationOutcomeLabel, reservationOutcomeText } from './diningTexts.ts';

const table = { partySize: 2, date: '2027-04-12', time: '19:05' };

test.each<[DiningOutcome, RegExp | string]>([
  [{ kind: 'reserved', ...table }, /^reserved 2027-04-12 7:05\sPM for 2$/],
  [{ kind: 'waitlisted', partySize: 2 }, 'on the waitlist for 2'],
  [
    { kind: 'waitlisted', partySize: 2, onMyWayMinutes: { min: 5, max: 10 } },
    'on the way for 2, arriving in 5-10 min',
  ],
  [
    { kind: 'card_required', ...table, reserveUrl: 'https://a.example/(1)' },
    'needs a card to book: [finish on Yelp](<https://a.example/(1)>)',
  ],
  [
    { kind: 'card_required', ...table, reserveUrl: 'https://a.example/>)[x](y' },
    /^needs a card to book on Yelp$/,
  ],
])('puts the reservation outcome %j into words', (outcome, text) => {
  expect(reservationOutcomeText('Yelp', outcome)).toMatch(text);
  expect(reservationOutcomeLabel(diningTextContext(englishTexts, 'en', 'yelp'), outcome)).toMatch(text);
});
