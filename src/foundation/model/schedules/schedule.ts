import { attemptSync } from '../../attemptSync.ts';
import { isKeyOf } from '../../validate/records.ts';
import { type CronFault, type CronFields, parseCronSchedule } from './cron.ts';

export const UNIT_SECONDS = { second: 1, minute: 60, hour: 3600, day: 86_400 } as const;
export type IntervalUnit = Exclude<keyof typeof UNIT_SECONDS, 'second'>;

export type ScheduleFault =
  CronFault | { kind: 'zone'; given: string } | { kind: 'interval' } | { kind: 'never' };

export type Schedule =
  | { kind: 'cron'; fields: CronFields }
  /** Counted from the epoch, so daylight saving time moves it on the clock. */
  | { kind: 'interval'; amount: number; unit: IntervalUnit; phaseSeconds: number }
  | { kind: 'wrong'; fault: ScheduleFault };

const INTERVAL = /^every (\d{1,6}) (minute|hour|day)s?(?: offset (\d{1,9})(?: ([a-z]+?)s?)?)?$/;
const SHORTHANDS = new Map([
  ['@hourly', '0 * * * *'],
  ['@daily', '0 0 * * *'],
  ['@weekly', '0 0 * * 0'],
  ['@monthly', '0 0 1 * *'],
  ['@yearly', '0 0 1 1 *'],
]);
const LONGEST_MONTHS = [31, 29, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31];

const wrong = (fault: ScheduleFault): Schedule => ({ kind: 'wrong', fault });

/** `0 9 * * 1-5` or `@daily`, the same after `CRON_TZ=Europe/Lisbon`, or `every 2 hours offset 15 minutes`. */
export function readSchedule(text: string): Schedule {
  const plain = text.trim().replace(/\s+/g, ' ');
  const [, timeZone, rest = plain] = /^CRON_TZ=(\S*) (.*)$/.exec(plain) ?? [];
  if (timeZone !== undefined && !attemptSync(() => new Intl.DateTimeFormat('en', { timeZone })).ok)
    return wrong({ kind: 'zone', given: timeZone });
  if (/^every\b/i.test(rest)) return readInterval(rest.toLowerCase());
  const fields = parseCronSchedule(SHORTHANDS.get(rest) ?? rest);
  if ('kind' in fields) return wrong(fields);
  const firstDay = Math.min(...fields.dayOfMonth);
  if (!LONGEST_MONTHS.some((days, at) => fields.month.has(at + 1) && firstDay <= days))
    return wrong({ kind: 'never' });
  return { kind: 'cron', fields: { ...fields, ...(timeZone && { timeZone }) } };
}

function readInterval(text: string): Schedule {
  const [, amount = '0', unit = '', phase = '0', phaseUnit = 'second'] = INTERVAL.exec(text) ?? [];
  if (
    Number(amount) === 0 ||
    !isKeyOf(UNIT_SECONDS, unit) ||
    unit === 'second' ||
    !isKeyOf(UNIT_SECONDS, phaseUnit)
  )
    return wrong({ kind: 'interval' });
  const phaseSeconds = Number(phase) * UNIT_SECONDS[phaseUnit];
  return unit === 'minute' && Number(amount) === 60
    ? { kind: 'interval', amount: 1, unit: 'hour', phaseSeconds }
    : { kind: 'interval', amount: Number(amount), unit, phaseSeconds };
}
