import type { MeetingSchedule } from '../../card-formats/meetingSchedule.ts';
import type { Texts } from '../../foundation/messages/texts.ts';
import { repeatSchedule } from '../../foundation/model/meetings/repeatSchedule.ts';
import { WEEKDAYS, type Weekday } from '../../foundation/model/meetings/repeatWords.ts';
import { zoneOffsets } from '../../foundation/model/schedules/nextRun.ts';
import { DAY_MS } from '../../foundation/timing/durations.ts';
import { clockText, dateText } from '../platform/messages/dateTexts.ts';
import { zoneSuffixOf } from '../routines/schedule/scheduleWords.ts';
import { text } from './messages.ts';

export type MeetingRepeat = Extract<MeetingSchedule, { kind: 'recurring' }>['repeat'];

const UNITS = { daily: 'day', weekly: 'week', monthly: 'month', yearly: 'year' };

/** 2024 began on a Monday, and has every day that a year can have. */
const weekdayText = (day: Weekday, form: 'weekday' | 'shortWeekday', locale: string) =>
  dateText(Date.UTC(2024, 0, 1 + WEEKDAYS.indexOf(day)), form, locale, 'UTC');

/** Such as "Every 2 weeks on Mon and Thu". */
function describeMeetingRepeat({ say, locale }: Texts, repeat: MeetingRepeat): string {
  const { frequency, interval, daysOfWeek = [], weekdayOfMonth, monthDay = 1, month = 1 } = repeat;
  const isSeveral = interval > 1;
  const unit = { style: 'unit', unit: UNITS[frequency], unitDisplay: 'long' } as const;
  const duration = interval.toLocaleString(locale, unit);
  switch (frequency) {
    case 'daily':
      return isSeveral ? say(text.everySeveral, { duration }) : say(text.everyDay);
    case 'weekly': {
      if (!isSeveral && repeatSchedule.isWeekdays(daysOfWeek)) return say(text.everyWeekday);
      const days = WEEKDAYS.filter((day) => daysOfWeek.includes(day));
      const names = new Intl.ListFormat(locale, { style: 'short' }).format(
        days.map((day) => weekdayText(day, 'shortWeekday', locale)),
      );
      return say(isSeveral ? text.everySeveralWeeks : text.everyWeek, { duration, names });
    }
    case 'monthly': {
      if (!weekdayOfMonth)
        return say(isSeveral ? text.everySeveralMonthsOnDay : text.everyMonthOnDay, { duration, monthDay });
      const day = weekdayText(weekdayOfMonth.day, 'weekday', locale);
      return say(isSeveral ? text.everySeveralMonthsOnWeekday : text.everyMonthOnWeekday, {
        duration,
        day,
        week: weekdayOfMonth.week,
      });
    }
    case 'yearly': {
      const date = dateText(Date.UTC(2024, month - 1, monthDay), 'day', locale, 'UTC');
      return say(isSeveral ? text.everySeveralYears : text.everyYear, { duration, date });
    }
  }
}

/** The clock time belongs to the schedule's zone, which is named unless it is the viewer's. */
export const describeRecurringMeetingTime = (texts: Texts, repeat: MeetingRepeat, timeZone: string): string =>
  texts.say(text.repeatsAt, {
    repeats: describeMeetingRepeat(texts, repeat),
    time: clockText(repeat.time, texts.locale),
  }) + zoneSuffixOf(texts, repeat.timezone, timeZone);

/** Such as "Tomorrow at 9:30 AM". */
export function describeMeetingStart(
  { say, locale }: Texts,
  atMs: number,
  { nowMs, timeZone }: { nowMs: number; timeZone: string },
): string {
  const offsetAt = zoneOffsets(timeZone);
  const dayOf = (ms: number) => Math.floor((ms + offsetAt(ms)) / DAY_MS);
  const clock = dateText(atMs, 'time', locale, timeZone);
  const days = dayOf(atMs) - dayOf(nowMs);
  if (days === 0) return say(text.todayAt, { clock });
  if (days === 1) return say(text.tomorrowAt, { clock });
  return say(text.dayAt, { clock, day: dateText(atMs, 'weekdayAndDay', locale, timeZone) });
}
