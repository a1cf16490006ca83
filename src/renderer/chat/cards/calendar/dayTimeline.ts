import type { CalendarEvent } from '../../../../card-formats/calendarEvent.ts';
import { HOUR_MS } from '../../../../foundation/timing/durations.ts';

export interface TimelineItem {
  title: string;
  isProposed: boolean;
}

type TimedItem = TimelineItem & { topMs: number; bottomMs: number };

/** In percent of the timeline's window. */
export interface TimelineBlock extends TimelineItem {
  topPercent: number;
  heightPercent: number;
  insetStartPercent: number;
  insetEndPercent: number;
}

export interface CalendarDayTimeline {
  hours: Date[];
  allDay: TimelineItem[];
  blocks: TimelineBlock[];
}

const WINDOW_HOURS = 4;
const WINDOW_MS = WINDOW_HOURS * HOUR_MS;
const ALL_DAY_START_HOUR = 9;
/** A shorter block has no room for its title. */
const LEAST_BLOCK_MS = HOUR_MS / 2;

/** A few hours around the event, in the user's time zone. */
export function calendarDayTimeline(event: CalendarEvent, title: string): CalendarDayTimeline {
  const hourMs = (hour: number) => new Date(event.startMs).setHours(hour, 0, 0, 0);
  const hourBefore = Math.min(Math.max(new Date(event.startMs).getHours() - 1, 0), 24 - WINDOW_HOURS);
  const startMs = hourMs(event.isAllDay ? ALL_DAY_START_HOUR : hourBefore);
  const endMs = startMs + WINDOW_MS;
  const items = [
    ...(event.dayEvents ?? []).map((other) => ({ span: other, title: other.subject, isProposed: false })),
    { span: event, title, isProposed: true },
  ];
  const timed = items.flatMap(({ span, ...item }): TimedItem | [] => {
    if (span.isAllDay || span.startMs >= endMs || (span.endMs <= startMs && span.startMs < startMs))
      return [];
    const topMs = Math.min(Math.max(span.startMs, startMs), endMs - LEAST_BLOCK_MS);
    return { ...item, topMs, bottomMs: Math.min(Math.max(span.endMs, topMs + LEAST_BLOCK_MS), endMs) };
  });
  return {
    // By elapsed time, like the blocks: on the day that the clocks change, an hour is missing or comes twice.
    hours: Array.from({ length: WINDOW_HOURS }, (_, step) => new Date(startMs + step * HOUR_MS)),
    allDay: items
      .filter(({ span }) => span.isAllDay && span.startMs < hourMs(24) && span.endMs > hourMs(0))
      .map((item) => ({ title: item.title, isProposed: item.isProposed })),
    blocks: overlappingGroupsOf(timed).flatMap((group) => layoutTimelineLanes(group, startMs)),
  };
}

function overlappingGroupsOf(items: readonly TimedItem[]): TimedItem[][] {
  const groups: TimedItem[][] = [];
  let bottomMs = -Infinity;
  for (const item of items.toSorted((a, b) => a.topMs - b.topMs)) {
    if (item.topMs >= bottomMs) groups.push([]);
    groups.at(-1)?.push(item);
    bottomMs = Math.max(bottomMs, item.bottomMs);
  }
  return groups;
}

function layoutTimelineLanes(group: readonly TimedItem[], windowStartMs: number): TimelineBlock[] {
  const bottoms: number[] = [];
  const placed = group.map((item) => {
    const free = bottoms.findIndex((bottomMs) => bottomMs <= item.topMs);
    const lane = free === -1 ? bottoms.length : free;
    bottoms[lane] = item.bottomMs;
    return { ...item, lane };
  });
  return placed.map(({ topMs, bottomMs, lane, ...item }) => ({
    ...item,
    topPercent: ((topMs - windowStartMs) / WINDOW_MS) * 100,
    heightPercent: ((bottomMs - topMs) / WINDOW_MS) * 100,
    insetStartPercent: (lane / bottoms.length) * 100,
    insetEndPercent: ((bottoms.length - lane - 1) / bottoms.length) * 100,
  }));
}
