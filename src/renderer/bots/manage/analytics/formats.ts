import { dateText } from '../../../platform/messages/dateTexts.ts';
/** Hours, with one decimal below ten. */
export const hoursText = (minutes: number, locale: string): string =>
  new Intl.NumberFormat(locale, {
    style: 'unit',
    unit: 'hour',
    maximumFractionDigits: minutes < 600 ? 1 : 0,
  }).format(minutes / 60);

/** A day is a date of the calendar, the same in every time zone. */
export function dayText(day: string, locale: string): string {
  const atMs = Date.parse(day);
  if (Number.isNaN(atMs)) return day;
  return dateText(atMs, 'day', locale, 'UTC');
}
