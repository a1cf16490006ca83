import type { Texts } from '../../../foundation/messages/texts.ts';
import { text } from './messages.ts';

const timeOfDay = { hour: 'numeric', minute: '2-digit' } as const;
const day = { month: 'short', day: 'numeric' } as const;

/** Every form in which a page shows a date or time. The examples are American. */
const FORMS = {
  /** 9:05 AM */
  time: timeOfDay,
  /** 9 AM */
  hour: { hour: 'numeric' },
  /** Mar 4, 2026 */
  date: { dateStyle: 'medium' },
  /** March 4, 2026 */
  longDate: { dateStyle: 'long' },
  /** Mar 4, 2026, 9:05 AM */
  dateAndTime: { dateStyle: 'medium', timeStyle: 'short' },
  /** Mar 4 */
  day,
  /** March 4 */
  longDay: { month: 'long', day: 'numeric' },
  /** Mar 4, 9:05 AM */
  dayAndTime: { ...day, ...timeOfDay },
  /** Wednesday */
  weekday: { weekday: 'long' },
  /** Wed */
  shortWeekday: { weekday: 'short' },
  /** Wed, 9:05 AM */
  shortWeekdayAndTime: { ...timeOfDay, weekday: 'short' },
  /** Wed, Mar 4 */
  weekdayAndDay: { ...day, weekday: 'short' },
  /** Wednesday, Mar 4 */
  longWeekdayAndDay: { ...day, weekday: 'long' },
  /** Wed, Mar 4, 9:05 AM */
  weekdayDayAndTime: { ...day, ...timeOfDay, weekday: 'short' },
  /** March 2026 */
  month: { month: 'long', year: 'numeric' },
} satisfies Record<string, Intl.DateTimeFormatOptions>;

export type DateForm = keyof typeof FORMS;

/** Making a format takes far longer than using it. */
const formats = new Map<string, Intl.DateTimeFormat>();

/** Tells the viewer's zone from others by two offsets: some zones agree in winter, but not in summer. */
const ownZoneKey = () => {
  const year = new Date().getFullYear();
  return [0, 6].map((month) => new Date(year, month).getTimezoneOffset()).join(' ');
};

function formatOf(form: DateForm, locale: string, timeZone: string | undefined): Intl.DateTimeFormat {
  // Without a zone, a format keeps the one it was made in, so a traveller needs new ones.
  const key = `${form} ${locale} ${timeZone ?? ownZoneKey()}`;
  const format = formats.get(key) ?? new Intl.DateTimeFormat(locale, { ...FORMS[form], timeZone });
  formats.set(key, format);
  return format;
}

/**
 * By the viewer's clock, unless a time zone is given. What has no zone, such as a birthday or the hour on an
 * airport's clock, is read and shown as `UTC`, so that it stays the same for every viewer.
 */
export const dateText = (at: Date | number, form: DateForm, locale: string, timeZone?: string): string =>
  formatOf(form, locale, timeZone).format(at);

/** Says only once what both ends share: "Mar 4 – 6". */
export const dateRangeText = (
  from: Date | number,
  to: Date | number,
  form: DateForm,
  locale: string,
  timeZone?: string,
): string => formatOf(form, locale, timeZone).formatRange(from, to);

/** A time of day without a date, written as "14:30" or "14:30:00". */
export const clockText = (time: string, locale: string): string =>
  dateText(Date.parse(`2000-01-01T${time}Z`), 'time', locale, 'UTC');

/** Such as "2 h 5 min". */
export function durationText(durationMin: number, { say, locale }: Texts): string {
  const hours = Math.floor(durationMin / 60).toLocaleString(locale);
  const minutes = (durationMin % 60).toLocaleString(locale);
  if (durationMin < 60) return say(text.durationMinutes, { minutes });
  return durationMin % 60 === 0
    ? say(text.durationHours, { hours })
    : say(text.durationHoursAndMinutes, { hours, minutes });
}

/** How long a talk lasted, such as "1 min 08 s". */
export function talkLengthText(durationMs: number, texts: Texts): string {
  const whole = Math.round(durationMs / 1000);
  if (whole >= 3600) return durationText(Math.round(whole / 60), texts);
  const { say, locale } = texts;
  if (whole < 60) return say(text.durationSeconds, { seconds: whole.toLocaleString(locale) });
  const seconds = (whole % 60).toLocaleString(locale, { minimumIntegerDigits: 2 });
  return say(text.durationMinutesAndSeconds, {
    minutes: Math.floor(whole / 60).toLocaleString(locale),
    seconds,
  });
}

/** The position in a film or sound, such as "1:05" or "1:02:05". */
export function playTimeText(seconds: number, locale: string): string {
  const whole = Math.floor(seconds);
  const parts = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60, whole % 60].slice(
    whole < 3600 ? 1 : 0,
  );
  return parts
    .map((part, index) => part.toLocaleString(locale, { minimumIntegerDigits: index ? 2 : 1 }))
    .join(':');
}

/** The score of a review, such as "4.0". */
export const ratingText = (score: number, locale: string): string =>
  score.toLocaleString(locale, { minimumFractionDigits: 1, maximumFractionDigits: 1 });
