import { expect, test } from 'vitest';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { timeIn, timeZoneEntries } from './timeZones.ts';

test.each([
  [null, null, ['Auto-detect', 'Abidjan']],
  ['America/New_York', 'Europe/Berlin', ['Auto-detect (New York)', 'Abidjan']],
  [null, 'Mars/Olympus_Mons', ['Auto-detect', 'Olympus Mons']],
])('with %s detected and %s chosen, the list begins with %o', (detected, override, labels) => {
  const entries = timeZoneEntries({ detected, override }, texts.get().say);
  expect(entries.slice(0, 2).map(({ label }) => label)).toEqual(labels);
});

test('a zone’s current time is formatted for the language, and missing for an unknown zone', () => {
  expect(timeIn('Asia/Tokyo', Date.UTC(2026, 0, 1, 6, 5), 'de')).toBe('15:05');
  expect(timeIn('Mars/Olympus_Mons', 0, 'de')).toBeUndefined();
});
