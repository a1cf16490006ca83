import type { SummaryCopy } from '../../../card-formats/approvalCopy.ts';
import type { MeetingSchedule } from '../../../card-formats/meetingSchedule.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { WEEKDAYS, type Weekday } from '../../../foundation/model/meetings/repeatWords.ts';
import { DAY_MS } from '../../../foundation/timing/durations.ts';
import { clockText, dateText } from '../../platform/messages/dateTexts.ts';
import { text } from './messages.ts';

type MeetingParams = Extract<SummaryCopy, { kind: 'unrequested_meeting' }>['params'];
type Recurring = Extract<MeetingSchedule, { kind: 'recurring' }>;

/** Which meeting a Bot wants to join, and when. */
export function meetingLineOf(
  { meeting, site, meetingId, schedule }: MeetingParams,
  texts: Texts,
  nowMs: number,
): string {
  const place = site && meetingId ? [site, meetingId] : [meeting];
  if (!schedule) return place.join(' · ');
  const when = scheduleText(schedule, texts, nowMs);
  return [...place, schedule.replaces ? texts.say(text.replacesSchedule, { schedule: when }) : when].join(
    ' · ',
  );
}

function scheduleText(schedule: MeetingSchedule, texts: Texts, nowMs: number): string {
  if (schedule.kind === 'once') return momentText(schedule.atMs, texts, nowMs);
  if (schedule.kind === 'calendar')
    return texts.say(schedule.series ? text.byCalendarSeries : text.byCalendar);
  const repeat = repeatText(schedule.repeat, texts);
  const firstMs = schedule.firstAtMs ?? schedule.startingFromMs;
  return firstMs === undefined
    ? repeat
    : texts.say(text.startingOn, { repeat, first: momentText(firstMs, texts, nowMs) });
}

const midnightOf = (ms: number) => new Date(ms).setHours(0, 0, 0, 0);

function momentText(atMs: number, { say, locale }: Texts, nowMs: number): string {
  const days = Math.round((midnightOf(atMs) - midnightOf(nowMs)) / DAY_MS);
  const day =
    Math.abs(days) <= 1
      ? new Intl.RelativeTimeFormat(locale, { numeric: 'auto' }).format(days, 'day')
      : dateText(atMs, 'date', locale);
  return say(text.dayAtTime, { day, time: dateText(atMs, 'time', locale) });
}

/** The clock time belongs to the schedule's zone, which is named unless it is the viewer's. */
function repeatText(repeat: Recurring['repeat'], texts: Texts): string {
  const { say, locale } = texts;
  const every = say(text[repeat.frequency], { interval: repeat.interval });
  const days = daysText(repeat, texts);
  const clock = clockText(repeat.time, locale);
  const isViewersZone = repeat.timezone === new Intl.DateTimeFormat().resolvedOptions().timeZone;
  return say(text.dayAtTime, {
    day: days ? say(text.onDays, { repeat: every, days }) : every,
    time: isViewersZone ? clock : `${clock} (${repeat.timezone})`,
  });
}

function daysText(
  { daysOfWeek, weekdayOfMonth, monthDay, month }: Recurring['repeat'],
  { say, locale }: Texts,
): string {
  // 2024 began on a Monday, and has every day that a year can have.
  const nameOf = (day: Weekday) =>
    dateText(Date.UTC(2024, 0, 1 + WEEKDAYS.indexOf(day)), 'weekday', locale, 'UTC');
  if (daysOfWeek) return new Intl.ListFormat(locale).format(daysOfWeek.map(nameOf));
  if (weekdayOfMonth)
    return say(text.weekdayOfMonth, { week: weekdayOfMonth.week, day: nameOf(weekdayOfMonth.day) });
  if (!monthDay) return '';
  if (!month) return say(text.monthDay, { day: monthDay });
  return dateText(Date.UTC(2024, month - 1, monthDay), 'longDay', locale, 'UTC');
}
