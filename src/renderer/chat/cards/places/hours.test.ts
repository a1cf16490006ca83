import { expect, test } from 'vitest';
import { HOUR_MS } from '../../../../foundation/timing/durations.ts';
import { texts } from '../../../platform/messages/activeCatalog.ts';
import { hoursDetailOf, openStateOf, type PlaceTimes, weekOf } from './openingHours.ts';
import { hoursTextsOf } from './hoursTexts.ts';

/** Saturday, 01:30 at the place, which lies nine hours east. */
const NOW_MS = Date.parse('2026-11-21T01:30+09:00');
const place = (weekdayDescriptions: string[], more = {}): PlaceTimes => ({
  utcOffsetMinutes: 540,
  openingHours: { weekdayDescriptions, ...more },
});

test.each([
  [
    'a slot from last night',
    place(['Friday: 6:00 PM – 2:00 AM', 'Saturday: Closed']),
    'open',
    '6:00 PM – 2:00 AM',
  ],
  ['a day without end', place(['Saturday: Open 24 hours']), 'open', '24 hours'],
  [
    'closing early for once',
    place(['Sat: 00:00–09:00'], { nextCloseTimeMs: NOW_MS + HOUR_MS }),
    'open',
    'Closes 2:30 AM',
  ],
  ['opening later today', place([], { nextOpenTimeMs: NOW_MS + 8 * HOUR_MS }), 'closed', 'Opens 9:30 AM'],
  ['opening tomorrow', place([], { nextOpenTimeMs: NOW_MS + 23 * HOUR_MS }), 'closed', 'Opens Sun 12:30 AM'],
  [
    'an old card that said open',
    place(['Saturday: 5:00 – 10:00 PM'], { openNow: true, nextCloseTimeMs: NOW_MS - 1 }),
    'closed',
    undefined,
  ],
  [
    'words in place of times',
    place(['Saturday: 5:00 – 10:00 PM, by appointment']),
    'unknown',
    '5:00 PM – 10:00 PM, by appointment',
  ],
  ['only a fresh “open now”', place([], { openNow: true }), 'open', undefined],
  ['no offset', { openingHours: { weekdayDescriptions: ['Saturday: Open 24 hours'] } }, 'unknown', undefined],
])('a place is $2 with %s', (_, times, state, detail) => {
  const week = weekOf(times, NOW_MS, 'en');
  const found = openStateOf(times, week, NOW_MS, NOW_MS - HOUR_MS / 2);
  const said = hoursTextsOf(texts.get()).detailText(hoursDetailOf(times, found, week, NOW_MS));
  expect([found, said?.replace(/\s/g, ' ')]).toEqual([state, detail]);
});

test('a place that is only said to be open counts as open for an hour', () => {
  const times = place([], { openNow: true });
  const week = weekOf(times, NOW_MS, 'en');
  expect(openStateOf(times, week, NOW_MS, NOW_MS - HOUR_MS)).toBe('unknown');
});

test('the week begins with today, also in the user’s language', () => {
  const { days } = weekOf(
    place(['Freitag: 09:00–17:00 Uhr', 'Samstag: Geschlossen', 'Sonntag: 24 Stunden geöffnet']),
    NOW_MS,
    'de',
  );
  expect(days.map(({ weekday, isToday, slots }) => [weekday, isToday, slots[0]?.kind])).toEqual([
    [6, true, 'closed'],
    [0, false, 'allDay'],
    [5, false, 'span'],
  ]);
});
