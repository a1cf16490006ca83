import { dateText } from '../../../platform/messages/dateTexts.ts';
export const DAY_MINUTES = 1440;

export interface MinuteSpan {
  startMinute: number;
  /** Above 1,440 when it runs past midnight. */
  endMinute: number;
}

export type HoursSlot =
  ({ kind: 'span' } & MinuteSpan) | { kind: 'allDay' | 'closed' } | { kind: 'text'; text: string };

export interface DayLine {
  /** Sunday is 0. Absent when the line names no day that we know. */
  weekday: number | undefined;
  label: string;
  slots: HoursSlot[];
}

const TIME = String.raw`(\d{1,2})(?:[:.h](\d\d))?\s*(?:([ap])\.?\s?m\.?|uhr)?`;
const RANGE = new RegExp(String.raw`^${TIME}\s*(?:[-–—~]|to)\s*${TIME}$`, 'i');
const ALL_DAY = /^(?:\p{L}+\s)?24\s?(?:h|\p{L}{4,}(?:\s\p{L}+)?)$/iu;
const CLOSED = /^(?:closed|geschlossen|fermé|cerrado|chiuso|fechado|encerrado|gesloten)$/i;

/** 1 January 2023 was a Sunday. */
export const weekdayName = (
  weekday: number,
  locale: string,
  form: 'weekday' | 'shortWeekday' = 'weekday',
): string => dateText(Date.UTC(2023, 0, 1 + weekday), form, locale, 'UTC');

const plain = (name: string) => name.trim().toLowerCase().replace(/\.$/, '');
const weekdaysByLocale = new Map<string, Map<string, number>>();

/** Providers write in the user's language, or else in English. */
function weekdaysIn(locale: string): Map<string, number> {
  const known = weekdaysByLocale.get(locale);
  if (known) return known;
  const weekdays = new Map<string, number>();
  for (const language of ['en', locale])
    for (const form of ['shortWeekday', 'weekday'] as const)
      for (let weekday = 0; weekday < 7; weekday++)
        weekdays.set(plain(weekdayName(weekday, language, form)), weekday);
  weekdaysByLocale.set(locale, weekdays);
  return weekdays;
}

function minuteOf(hours = '', minutes = '0', half?: string): number {
  const [hour, minute] = [Number(hours), Number(minutes)];
  if (minute > 59 || hour > (half ? 12 : 24)) return Number.NaN;
  return (half ? (hour % 12) + (half.toLowerCase() === 'p' ? 12 : 0) : hour) * 60 + minute;
}

function readSlot(text: string): HoursSlot {
  if (CLOSED.test(text)) return { kind: 'closed' };
  if (ALL_DAY.test(text)) return { kind: 'allDay' };
  const [range, fromHour, fromMinute, fromHalf, toHour, toMinute, toHalf] = RANGE.exec(text) ?? [];
  // In "5:00 – 10:00 PM", the "PM" goes for both times.
  const startMinute = minuteOf(fromHour, fromMinute, fromHalf ?? toHalf);
  const end = minuteOf(toHour, toMinute, toHalf);
  if (!range || Number.isNaN(startMinute + end)) return { kind: 'text', text };
  return { kind: 'span', startMinute, endMinute: end <= startMinute ? end + DAY_MINUTES : end };
}

/** Reads "Monday: 9:00 AM – 1:00 PM, 3:00 – 7:00 PM". What isn't a time is kept as it is. */
export function readWeekday(description: string, locale: string): DayLine {
  const [, label = '', rest = description] = /^([^\d:：]+)[:：](.*)$/s.exec(description) ?? [];
  const parts = rest.split(/[,、،]/).map((part) => part.trim());
  return {
    weekday: weekdaysIn(locale).get(plain(label)),
    label: label.trim(),
    slots: parts.filter(Boolean).map(readSlot),
  };
}
