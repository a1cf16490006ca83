import { DAY_MS } from '../../../foundation/timing/durations.ts';
import { EventWindow } from './eventWindow.ts';
import { instantText, localTimeZone } from '../localTime.ts';
import type { CalendarSource } from './calendarSource.ts';
import { endOf, startOf, summaryOf } from './eventSummaries.ts';

/** The store may place all-day events by another time zone. */
const MARGIN_MS = DAY_MS;

export async function readCalendar(source: CalendarSource, input: unknown, receivedAtMs: number) {
  const { fromMs, toMs, limit } = EventWindow.window(input, receivedAtMs);
  const calendars = await source.eventCalendars();
  const events = (await source.listEvents(calendars, fromMs - MARGIN_MS, toMs + MARGIN_MS))
    .filter((event) => endOf(event) > fromMs && startOf(event) < toMs)
    .sort((a, b) => startOf(a) - startOf(b));
  return {
    timeZone: localTimeZone(),
    from: instantText(fromMs),
    to: instantText(toMs),
    truncated: events.length > limit,
    events: events.slice(0, limit).map((event) => summaryOf(event, calendars)),
  };
}
