import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../../../../foundation/timing/durations.ts';

export interface CalendarUnit {
  /** Sets the date to the start of its unit. */
  floor(date: Date): void;
  offset(date: Date, count: number): void;
  /** The date's position within the next larger unit. */
  field?(date: Date): number;
  /** How many make the next larger unit. */
  cycle: number;
  ms: number;
}

const startOfDay = (date: Date) => date.setHours(0, 0, 0, 0);

/** Units up to an hour have a fixed length, whatever the local clocks do. */
const fixed = (ms: number, cycle: number, elapsedMs: (date: Date) => number): CalendarUnit => ({
  floor: (date) => date.setTime(date.getTime() - elapsedMs(date)),
  offset: (date, count) => date.setTime(date.getTime() + count * ms),
  cycle,
  ms,
});
const intoMinute = (date: Date) => date.getSeconds() * 1000 + date.getMilliseconds();

export const calendarUnits: Record<
  'millisecond' | 'second' | 'minute' | 'hour' | 'day' | 'month' | 'year',
  CalendarUnit
> = {
  millisecond: fixed(1, Infinity, () => 0),
  second: { ...fixed(1000, 60, (date) => date.getMilliseconds()), field: (date) => date.getUTCSeconds() },
  minute: { ...fixed(MINUTE_MS, 60, intoMinute), field: (date) => date.getMinutes() },
  hour: {
    ...fixed(HOUR_MS, 24, (date) => date.getMinutes() * MINUTE_MS + intoMinute(date)),
    field: (date) => date.getHours(),
  },
  day: {
    floor: startOfDay,
    offset: (date, count) => date.setDate(date.getDate() + count),
    field: (date) => date.getDate() - 1,
    cycle: 31,
    ms: DAY_MS,
  },
  month: {
    floor(date) {
      date.setDate(1);
      startOfDay(date);
    },
    offset: (date, count) => date.setMonth(date.getMonth() + count),
    field: (date) => date.getMonth(),
    cycle: 12,
    ms: 30 * DAY_MS,
  },
  year: {
    floor(date) {
      date.setMonth(0, 1);
      startOfDay(date);
    },
    offset: (date, count) => date.setFullYear(date.getFullYear() + count),
    cycle: Infinity,
    ms: 365 * DAY_MS,
  },
};

export type UnitName = keyof typeof calendarUnits;

export function later(date: Date, unit: UnitName, count: number): Date {
  const moved = new Date(date);
  calendarUnits[unit].offset(moved, Math.trunc(count));
  return new Date(moved.getTime() + (count % 1) * calendarUnits[unit].ms);
}
