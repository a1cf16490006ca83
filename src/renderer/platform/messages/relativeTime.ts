import type { Texts } from '../../../foundation/messages/texts.ts';
import { serviceClock } from '../timing/serviceClock.ts';
import { dateText } from './dateTexts.ts';
import { text } from './messages.ts';

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** Each unit is used from this many seconds on. */
const units = [
  { seconds: 365 * DAY, message: text.years },
  { seconds: 30 * DAY, message: text.months },
  { seconds: DAY, message: text.days },
  { seconds: HOUR, message: text.hours },
  { seconds: MINUTE, message: text.minutes },
];

export interface RelativeTimeOptions {
  includeSeconds?: boolean;
  includeAgo?: boolean;
  /** From this many days on, the date is given, and after a year the year too. */
  longDateAfterDays?: number;
  nowLabel?: string;
  nowMs?: number;
}

/** How long ago something was, as short as a row in a list needs it. A text is shown as it is. */
export function formatRelativeTime(
  texts: Texts,
  time: Date | number | string,
  {
    includeSeconds,
    includeAgo,
    longDateAfterDays,
    nowLabel,
    nowMs = serviceClock.now(),
  }: RelativeTimeOptions = {},
): string {
  if (typeof time === 'string') return time;
  const elapsed = Math.max(0, Math.floor((nowMs - Number(time)) / 1000));
  if (elapsed < MINUTE && !includeSeconds) return nowLabel ?? texts.say(text.now);
  if (longDateAfterDays !== undefined && elapsed >= Math.max(1, longDateAfterDays) * DAY)
    return dateText(time, elapsed < 365 * DAY ? 'day' : 'date', texts.locale);
  const unit = units.find(({ seconds }) => elapsed >= seconds) ?? { seconds: 1, message: text.seconds };
  const short = texts.say(unit.message, { count: Math.floor(elapsed / unit.seconds) });
  return includeAgo ? texts.say(text.ago, { time: short }) : short;
}
