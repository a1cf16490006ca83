import { DAY_MS } from '../../../../foundation/timing/durations.ts';
import { dateText } from '../../../platform/messages/dateTexts.ts';

// The backend counts days in UTC, wherever the user is.

/** Such as "2026-10-05". Keys sort as their days do. */
export const dayKeyOf = (atMs: number): string => new Date(atMs).toISOString().slice(0, 10);

const dayOfKey = (key: string): number => Date.parse(`${key}T00:00:00Z`);

/** From the day of `startMs` on, up to `endMs`, which is no part of it. */
export function dayKeysBetween(startMs: number, endMs: number): string[] {
  const first = dayOfKey(dayKeyOf(startMs));
  return Array.from({ length: Math.max(0, Math.ceil((endMs - first) / DAY_MS)) }, (_, index) =>
    dayKeyOf(first + index * DAY_MS),
  );
}

/** Such as "Oct 5". */
export const dayLabel = (key: string, locale: string): string =>
  dateText(dayOfKey(key), 'day', locale, 'UTC');

export const longDayLabel = (key: string, locale: string): string =>
  dateText(dayOfKey(key), 'longWeekdayAndDay', locale, 'UTC');
