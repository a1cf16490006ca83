import { attemptSync } from '../../attemptSync.ts';
import { choice, textMatching, wholeNumber } from '../../validate/namedValidators.ts';
import { payloadRead } from '../../validate/payload.ts';
import { isUnknownRecord } from '../../validate/records.ts';
import { type Checked, rpcArray, rpcObject, rpcOptional } from '../../validate/rpcValidator.ts';
import { FREQUENCIES, WEEKDAYS, WEEKS_OF_MONTH, type Weekday } from './repeatWords.ts';

const weekday = choice(...WEEKDAYS);
const fields = rpcObject({
  frequency: choice(...FREQUENCIES),
  interval: wholeNumber('a whole number from 1 to 99', 1, 99),
  daysOfWeek: rpcOptional(rpcArray(weekday)),
  monthDay: rpcOptional(wholeNumber('a day from 1 to 31', 1, 31)),
  weekdayOfMonth: rpcOptional(rpcObject({ week: choice(...WEEKS_OF_MONTH), day: weekday })),
  month: rpcOptional(wholeNumber('a month from 1 to 12', 1, 12)),
  time: textMatching('a time such as 14:30', (time) => /^(?:[01]\d|2[0-3]):[0-5]\d$/.test(time)),
  timezone: textMatching(
    'a time zone',
    (timeZone) => attemptSync(() => new Intl.DateTimeFormat('en', { timeZone })).ok,
  ),
});
export type RepeatSchedule = Checked<typeof fields>;

const LEAP_YEAR = 2024;
const NO_MONTH_DAY = 'monthDay applies only to a monthly or yearly repeat.';

/** The first rule that the fields break together. */
function validateRepeatSchedule(schedule: RepeatSchedule): string | undefined {
  const { frequency, daysOfWeek, monthDay, weekdayOfMonth, month } = schedule;
  if (daysOfWeek && frequency !== 'weekly') return 'daysOfWeek applies only to a weekly repeat.';
  if (weekdayOfMonth && frequency !== 'monthly') return 'weekdayOfMonth applies only to a monthly repeat.';
  if (month && frequency !== 'yearly') return 'month applies only to a yearly repeat.';
  switch (frequency) {
    case 'daily':
      return monthDay ? NO_MONTH_DAY : undefined;
    case 'weekly':
      if (monthDay) return NO_MONTH_DAY;
      if (!daysOfWeek?.length) return 'A weekly repeat needs daysOfWeek.';
      return new Set(daysOfWeek).size < daysOfWeek.length
        ? 'daysOfWeek lists a day more than once.'
        : undefined;
    case 'monthly':
      return !monthDay === !weekdayOfMonth
        ? 'A monthly repeat needs exactly one of monthDay or weekdayOfMonth.'
        : undefined;
    case 'yearly': {
      if (!month || !monthDay) return 'A yearly repeat needs month and monthDay.';
      const lastDay = new Date(LEAP_YEAR, month, 0);
      return monthDay > lastDay.getDate()
        ? `${lastDay.toLocaleString('en', { month: 'long' })} has no day ${monthDay}.`
        : undefined;
    }
  }
}

function problemOf(value: unknown): string | undefined {
  const checked = fields.check(value, []);
  return checked.ok
    ? validateRepeatSchedule(checked.value)
    : `${checked.path.join('.') || 'repeat'} must be ${checked.expected}.`;
}

/** Reads a schedule. On the wire, an empty list of days stands for none. */
function parse(value: unknown): RepeatSchedule | undefined {
  if (!isUnknownRecord(value)) return undefined;
  const { daysOfWeek, ...others } = value;
  const checked = fields.check(Array.isArray(daysOfWeek) && daysOfWeek.length === 0 ? others : value, []);
  return checked.ok && validateRepeatSchedule(checked.value) === undefined ? checked.value : undefined;
}

const WORKING_DAYS = WEEKDAYS.slice(0, 5);

export const repeatSchedule = {
  schema: payloadRead('repeat schedule', parse),
  parse,
  problemOf,
  isWeekdays: (days: readonly Weekday[]) =>
    days.length === WORKING_DAYS.length && WORKING_DAYS.every((day) => days.includes(day)),
};
