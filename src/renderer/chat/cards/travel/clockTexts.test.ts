import { expect, test } from 'vitest';
import { arrivalTimeText } from './clockTexts.ts';

test.each([
  ['Europe/Amsterdam', '2027-04-12T08:05+02:00', 'Europe/Lisbon', '2027-04-12T10:05+01:00', '10:05'],
  ['America/Los_Angeles', '2027-04-30T23:00-07:00', 'Australia/Sydney', '2027-05-02T07:00+10:00', '7:00 +2'],
  ['Asia/Tokyo', '2027-01-01T00:30+09:00', 'Pacific/Honolulu', '2026-12-31T12:30-10:00', '12:30 -1'],
])(
  'an arrival’s day offset compares the two local dates: from %s',
  (fromZone, departs, toZone, arrives, want) => {
    const flight = {
      departsAtMs: Date.parse(departs),
      arrivesAtMs: Date.parse(arrives),
      from: { code: 'AAA', timeZone: fromZone },
      to: { code: 'BBB', timeZone: toZone },
    };
    expect(arrivalTimeText(flight, 'en-GB')).toBe(want);
  },
);
