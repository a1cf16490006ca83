import { instantText, localMidnight } from '../localTime.ts';
import type { Container } from '../writeTargets.ts';
import type { CalendarEvent } from './calendarSource.ts';

export const startOf = (event: CalendarEvent): number => Date.parse(event.startDate);
export const endOf = (event: CalendarEvent): number => Date.parse(event.endDate);

/** An all-day event that ends at midnight doesn't include the day that begins then, unless that is its only one. */
export function lastMomentOf(event: CalendarEvent): number {
  const end = endOf(event);
  return event.allDay && end === localMidnight(end) && end > startOf(event) ? end - 1000 : end;
}

export const summaryOf = (event: CalendarEvent, calendars: readonly Container[]) => ({
  id: event.id,
  title: event.title,
  start: instantText(startOf(event)),
  end: instantText(lastMomentOf(event)),
  allDay: event.allDay,
  location: event.location || undefined,
  calendar: calendars.find(({ id }) => id === event.calendarId)?.title || undefined,
});
