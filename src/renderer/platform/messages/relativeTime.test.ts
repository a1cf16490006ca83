import { expect, test } from 'vitest';
import { englishTexts } from '../../../foundation/messages/testing/englishTexts.ts';
import { formatRelativeTime } from './relativeTime.ts';

test.each([
  [7, 'Dec 23'],
  [364, 'Dec 31'],
  [365, 'Dec 30, 2025'],
])('a date from %s days ago names exactly one day', (days, shown) => {
  const nowMs = new Date(2026, 11, 30, 12).getTime();
  const time = new Date(2026, 11, 30 - days, 12);
  expect(formatRelativeTime(englishTexts, time, { nowMs, longDateAfterDays: 7 })).toBe(shown);
});
