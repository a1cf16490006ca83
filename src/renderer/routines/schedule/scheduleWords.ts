import type { Texts } from '../../../foundation/messages/texts.ts';
import type { ClockTime, ScheduleDays } from '../../../foundation/model/schedules/patterns.ts';
import { dateText } from '../../platform/messages/dateTexts.ts';
import { text } from './messages.ts';

/** A leap year, whose 7th of January is a Sunday. */
const YEAR = 2024;

export const listOf = ({ locale }: Texts, items: readonly string[]) =>
  new Intl.ListFormat(locale).format(items);

export const clockTimeOf = (texts: Texts, { hour, minute }: ClockTime) =>
  dateText(Date.UTC(YEAR, 0, 1, hour, minute), 'time', texts.locale, 'UTC');

export const minuteOf = ({ say, locale }: Texts, minute: number) =>
  say(text.minuteOfHour, { minute: minute.toLocaleString(locale, { minimumIntegerDigits: 2 }) });

/** Uses the name that holds all year, since the schedule follows the zone's clocks through their changes. */
export function zoneSuffixOf(texts: Texts, timeZone: string | undefined, viewerZone: string): string {
  if (timeZone === undefined || timeZone === viewerZone) return '';
  const parts = new Intl.DateTimeFormat(texts.locale, {
    timeZone,
    timeZoneName: 'longGeneric',
  }).formatToParts();
  return texts.say(text.zone, { name: parts.find(({ type }) => type === 'timeZoneName')?.value ?? timeZone });
}

/** Empty for the patterns that a sentence names by itself. */
export function dayNamesOf(texts: Texts, days: ScheduleDays): string {
  const weekdayOf = (day: number, form: 'weekday' | 'shortWeekday' = 'weekday') =>
    dateText(Date.UTC(YEAR, 0, 7 + day), form, texts.locale, 'UTC');
  const ordinalOf = (day: number) =>
    texts.say(text.ordinal, {
      day,
      rank: new Intl.PluralRules(texts.locale, { type: 'ordinal' }).select(day),
    });
  switch (days.kind) {
    case 'weekday-range':
      return texts.say(text.range, {
        first: weekdayOf(days.first, 'shortWeekday'),
        last: weekdayOf(days.last, 'shortWeekday'),
      });
    case 'month-day-range':
      return texts.say(text.range, { first: ordinalOf(days.first), last: ordinalOf(days.last) });
    case 'weekday-list':
      return listOf(
        texts,
        days.days.map((day) => weekdayOf(day)),
      );
    case 'month-days':
      return listOf(texts, days.days.map(ordinalOf));
    case 'nth-weekday':
      return texts.say(text.nthWeekday, { week: `w${days.week}`, weekday: weekdayOf(days.dayOfWeek) });
    case 'yearly-date':
      return dateText(Date.UTC(YEAR, days.month - 1, days.day), 'longDay', texts.locale, 'UTC');
    default:
      return '';
  }
}
