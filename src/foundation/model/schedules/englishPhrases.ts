/** For the description that a routine carries with it. What the pages show goes through their messages. */
import { invariant } from '../../errors/invariant.ts';
import { type ClockTime, type ScheduleDays, scheduleDaysOf, scheduleTimesOf } from './patterns.ts';
import { readSchedule } from './schedule.ts';

const WEEKDAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];
const WEEKS = ['first', 'second', 'third', 'fourth', 'fifth'];
const ENDINGS: Record<string, string> = { one: 'st', two: 'nd', few: 'rd' };

const formatted = (options: Intl.DateTimeFormatOptions, utcMs: number) =>
  new Intl.DateTimeFormat('en-US', { ...options, timeZone: 'UTC' }).format(utcMs);
const dateOf = ({ month, day }: { month: number; day: number }) =>
  formatted({ month: 'long', day: 'numeric' }, Date.UTC(2024, month - 1, day));
const listOf = (items: string[]) => new Intl.ListFormat('en-US').format(items);
const ordinalOf = (day: number) =>
  `${day}${ENDINGS[new Intl.PluralRules('en-US', { type: 'ordinal' }).select(day)] ?? 'th'}`;

export const clockTimesText = (times: readonly ClockTime[]): string =>
  listOf(
    times.map(({ hour, minute }) => formatted({ timeStyle: 'short' }, Date.UTC(2024, 0, 1, hour, minute))),
  );

function weekdayOf(index: number): string {
  const name = WEEKDAYS[index];
  invariant(name, 'cron weekday index out of range');
  return name;
}

const every = (days: string) => ({ lead: `Every ${days}`, on: ` on ${days}` });
const monthly = (days: string) => ({
  lead: `On the ${days} of every month`,
  on: ` on the ${days} of every month`,
});

/** `lead` begins a sentence, `on` ends one. */
export function scheduleDayPhrases(days: ScheduleDays): { lead: string; on: string | null } {
  switch (days.kind) {
    case 'every-day':
      return { lead: 'Every day', on: null };
    case 'weekdays':
      return { lead: 'Weekdays', on: ' on weekdays' };
    case 'weekends':
      return { lead: 'Weekends', on: ' on weekends' };
    case 'weekday-range': {
      const range = [days.first, days.last].map((day) => weekdayOf(day).slice(0, 3)).join('–');
      return { lead: range, on: `, ${range}` };
    }
    case 'weekday-list':
      return every(listOf(days.days.map(weekdayOf)));
    case 'month-days':
      return monthly(listOf(days.days.map(ordinalOf)));
    case 'month-day-range':
      return monthly(`${ordinalOf(days.first)}–${ordinalOf(days.last)}`);
    case 'nth-weekday': {
      const week = WEEKS[days.week - 1];
      invariant(week, 'cron nth weekday out of range');
      return monthly(`${week} ${weekdayOf(days.dayOfWeek)}`);
    }
    case 'yearly-date':
      return every(dateOf(days));
  }
}

/** Null unless the schedule spells out one time on one date of the year. */
export function yearlyDateText(written: string): string | null {
  const schedule = readSchedule(written);
  if (schedule.kind !== 'cron' || written.includes('@')) return null;
  const [days, times] = [scheduleDaysOf(schedule.fields), scheduleTimesOf(schedule.fields)];
  if (days?.kind !== 'yearly-date' || times?.kind !== 'at-clock-times' || times.times.length > 1) return null;
  return `${dateOf(days)} at ${clockTimesText(times.times)}`;
}
