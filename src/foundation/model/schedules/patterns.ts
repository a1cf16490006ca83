import { type CronFields, rising } from './cron.ts';

export type ScheduleDays =
  | { kind: 'every-day' | 'weekdays' | 'weekends' }
  | { kind: 'weekday-range' | 'month-day-range'; first: number; last: number }
  | { kind: 'weekday-list' | 'month-days'; days: number[] }
  | { kind: 'nth-weekday'; week: number; dayOfWeek: number }
  | { kind: 'yearly-date'; month: number; day: number };

export interface ClockTime {
  hour: number;
  minute: number;
}

export type Every =
  | { kind: 'every-hours'; amount: number; atMinute: number }
  | { kind: 'every-minutes'; amount: number }
  | { kind: 'hour-at-minutes'; minutes: number[] };

export type ScheduleTimes =
  | { kind: 'at-clock-times'; times: ClockTime[] }
  | { kind: 'interval'; every: Every; window: { from: ClockTime; to: ClockTime } | null };

/** More than these read badly as a list. */
const MOST_LISTED = 3;

/** `step` is the distance between neighbours, where it is the same throughout. */
function runOf(set: ReadonlySet<number>) {
  const values = rising(set);
  const [first = 0, second] = values;
  const step = second === undefined ? null : second - first;
  const isEven = step !== null && values.every((value, at) => value === first + at * step);
  return { values, first, last: values.at(-1) ?? 0, count: values.length, step: isEven ? step : null };
}

/** Null for days that have no short name. */
export function scheduleDaysOf(fields: CronFields): ScheduleDays | null {
  const days = runOf(fields.dayOfMonth);
  const weekdays = runOf(fields.dayOfWeek);
  const months = runOf(fields.month);
  const hasDays = fields.isDayOfMonthRestricted && days.count < 31;
  const hasWeekdays = fields.isDayOfWeekRestricted && weekdays.count < 7;
  if (months.count < 12)
    return !hasWeekdays && days.count === 1 && months.count === 1
      ? { kind: 'yearly-date', month: months.first, day: days.first }
      : null;
  if (hasDays && hasWeekdays) {
    const isOneWeek = days.step === 1 && days.first % 7 === 1 && days.last === Math.min(days.first + 6, 31);
    return isOneWeek && weekdays.count === 1
      ? { kind: 'nth-weekday', week: Math.ceil(days.first / 7), dayOfWeek: weekdays.first }
      : null;
  }
  if (!hasDays && !hasWeekdays) return { kind: 'every-day' };
  if (hasWeekdays && weekdays.values.join() === '1,2,3,4,5') return { kind: 'weekdays' };
  if (hasWeekdays && weekdays.values.join() === '0,6') return { kind: 'weekends' };
  const { values, count, step, first, last } = hasWeekdays ? weekdays : days;
  if (count <= MOST_LISTED) return { kind: hasWeekdays ? 'weekday-list' : 'month-days', days: values };
  return step === 1 ? { kind: hasWeekdays ? 'weekday-range' : 'month-day-range', first, last } : null;
}

/** Null for times that have no short name. */
export function scheduleTimesOf(fields: CronFields): ScheduleTimes | null {
  const hours = runOf(fields.hour);
  const minutes = runOf(fields.minute);
  const window = {
    from: { hour: hours.first, minute: minutes.first },
    to: { hour: hours.last, minute: minutes.last },
  };
  const listed = (): ScheduleTimes => ({
    kind: 'at-clock-times',
    times: hours.values.flatMap((hour) => minutes.values.map((minute) => ({ hour, minute }))),
  });
  if (minutes.count === 1) {
    const amount = hours.step;
    if (amount !== null && hours.first === 0 && hours.last + amount === 24)
      return {
        kind: 'interval',
        every: { kind: 'every-hours', amount, atMinute: minutes.first },
        window: null,
      };
    if (amount !== null && (amount === 1 || hours.count > MOST_LISTED))
      return { kind: 'interval', every: { kind: 'every-hours', amount, atMinute: 0 }, window };
    return hours.count <= MOST_LISTED ? listed() : null;
  }
  const amount = minutes.first === 0 && minutes.last + (minutes.step ?? 0) === 60 ? minutes.step : null;
  if (amount === null && minutes.count > MOST_LISTED) return null;
  if (amount === null && hours.count === 1) return listed();
  if (hours.count > 1 && hours.step !== 1) return null;
  const every: Every =
    amount === null
      ? { kind: 'hour-at-minutes', minutes: minutes.values }
      : { kind: 'every-minutes', amount };
  return { kind: 'interval', every, window: hours.count === 24 ? null : window };
}
