import { DAY_MS, HOUR_MS } from '../../../foundation/timing/durations.ts';
import { localMidnight, localTimeZone, type NamedTime } from '../localTime.ts';
import { invalidInput, quoted, ToolError } from '../toolError.ts';
import { TOOL } from '../toolIds.ts';
import type { CalendarEvent } from './calendarSource.ts';
import { endOf, lastMomentOf, startOf } from './eventSummaries.ts';

/** Start and end. An all-day event has the local midnights of its first and its last day. */
interface EventTimes {
  allDay: boolean;
  startMs: number;
  endMs: number;
}

export function newTimes(start: NamedTime, end?: NamedTime): EventTimes {
  const { allDay, ms: startMs } = start;
  if (end && end.allDay !== allDay)
    throw invalidInput(TOOL.writeCalendar, 'start and end must both be dates, or both date-times');
  const endMs = end?.ms ?? (allDay ? startMs : startMs + HOUR_MS);
  if (allDay ? endMs < startMs : endMs <= startMs)
    throw invalidInput(TOOL.writeCalendar, 'end must be after start');
  return { allDay, startMs, endMs };
}

/** A new start alone moves the event, and a new end alone stretches it. */
export function changedTimes(
  event: CalendarEvent,
  start?: NamedTime,
  end?: NamedTime,
): EventTimes | undefined {
  if (start && end) return newTimes(start, end);
  const given = start ?? end;
  if (!given) return undefined;
  const { allDay } = event;
  if (given.allDay !== allDay) {
    const [kind, values, otherKind] = allDay
      ? ['an all-day', 'plain dates', 'timed']
      : ['a timed', 'date-times', 'all-day'];
    throw new ToolError(
      'invalid_input',
      `${quoted(event.title)} is ${kind} event, so pass ${values}, or pass start and end together to make it ${otherKind}.`,
    );
  }
  const oldStartMs = allDay ? localMidnight(startOf(event)) : startOf(event);
  if (!start) return newTimes({ allDay, ms: oldStartMs }, end);
  const endMs = allDay
    ? localMidnight(start.ms, Math.round((localMidnight(lastMomentOf(event)) - oldStartMs) / DAY_MS))
    : start.ms + endOf(event) - oldStartMs;
  return { allDay, startMs: start.ms, endMs };
}

export const storedTimes = ({ allDay, startMs, endMs }: EventTimes, { keepsZone = false } = {}) => ({
  allDay,
  startDate: new Date(startMs),
  endDate: new Date(endMs),
  ...(allDay ? { timeZone: null } : !keepsZone && { timeZone: localTimeZone() }),
});
