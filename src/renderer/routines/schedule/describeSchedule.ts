import { unreachable } from '../../../foundation/errors/unreachable.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { nextRunAfter, zoneOffsets } from '../../../foundation/model/schedules/nextRun.ts';
import {
  type ScheduleDays,
  type ScheduleTimes,
  scheduleDaysOf,
  scheduleTimesOf,
} from '../../../foundation/model/schedules/patterns.ts';
import {
  readSchedule,
  type Schedule,
  type ScheduleFault,
} from '../../../foundation/model/schedules/schedule.ts';
import { hasMinimumSpacing } from '../../../foundation/model/schedules/spacing.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { approximate, exact, text } from './messages.ts';
import { clockTimeOf, dayNamesOf, listOf, minuteOf, zoneSuffixOf } from './scheduleWords.ts';

export interface Viewpoint {
  referenceMs: number;
  timeZone: string;
  /** Whether to say "around" a time, since the routine may begin a little late. */
  approximate?: boolean;
}

/** What a sentence needs beside its days and times. */
interface Wording {
  words: typeof exact;
  zone: string;
}

/** Runs that follow each other faster than this aren't called "around" a time. */
const LEAST_SPACING_FOR_AROUND_MS = 30 * MINUTE_MS;

type Interval = Extract<ScheduleTimes, { kind: 'interval' }>;

/** The schedule in words, or what is wrong with it. One that has no short wording is shown as it was written. */
export function describeSchedule(
  texts: Texts,
  written: string,
  viewer: Viewpoint,
  { isOnce = false } = {},
): string {
  if (written.trim() === '') return texts.say(text.blank);
  const schedule = readSchedule(written);
  if (schedule.kind === 'wrong') return describeFault(texts, schedule.fault);
  const repeating = (words: string) => (isOnce ? texts.say(text.firstTimeOnly, { schedule: words }) : words);
  if (schedule.kind === 'interval') return repeating(describeIntervalForm(texts, schedule, viewer));
  const zone = zoneSuffixOf(texts, schedule.fields.timeZone, viewer.timeZone);
  const days = scheduleDaysOf(schedule.fields);
  const times = scheduleTimesOf(schedule.fields);
  if (!days || !times)
    return repeating(
      texts.say(text.asWritten, { expression: written.replace(/CRON_TZ=\S+/, '').trim(), zone }),
    );
  const isLoose = viewer.approximate && hasMinimumSpacing(schedule.fields, LEAST_SPACING_FOR_AROUND_MS);
  const wording = { words: isLoose ? approximate : exact, zone };
  if (times.kind === 'interval') return repeating(describeIntervalSchedule(texts, days, times, wording));
  const clockTimes = times.times.map((time) => clockTimeOf(texts, time));
  if (isOnce && days.kind === 'yearly-date')
    return texts.say(wording.words.once, { 0: dayNamesOf(texts, days), 1: clockTimes[0] ?? '', zone });
  return repeating(describeClockTimesSchedule(texts, days, clockTimes, wording));
}

const FAULTS = {
  'field-count': text.wrongCount,
  field: text.wrongField,
  zone: text.wrongZone,
  interval: text.wrongInterval,
  never: text.never,
};

const describeFault = (texts: Texts, fault: ScheduleFault) => texts.say(FAULTS[fault.kind], { ...fault });

function describeIntervalForm(
  texts: Texts,
  schedule: Extract<Schedule, { kind: 'interval' }>,
  viewer: Viewpoint,
) {
  const { amount, unit } = schedule;
  if (unit === 'day') return texts.say(text.everyDays, { amount });
  // Some zones are half an hour off, so the minute is that of a real run on the viewer's clock.
  const nextMs = nextRunAfter(schedule, viewer.referenceMs, viewer.timeZone) ?? 0;
  const atMinute = amount === 1 ? new Date(nextMs + zoneOffsets(viewer.timeZone)(nextMs)).getUTCMinutes() : 0;
  const every: Interval['every'] =
    unit === 'minute' ? { kind: 'every-minutes', amount } : { kind: 'every-hours', amount, atMinute };
  return describeIntervalSchedule(
    texts,
    { kind: 'every-day' },
    { kind: 'interval', every, window: null },
    { words: viewer.approximate ? approximate : exact, zone: '' },
  );
}

function describeClockTimesSchedule(
  texts: Texts,
  days: ScheduleDays,
  clockTimes: string[],
  { words, zone }: Wording,
) {
  const times = listOf(texts, clockTimes);
  const isSimple = clockTimes.length === 1 && zone === '';
  const onDays = { 0: dayNamesOf(texts, days), 1: times, zone };
  switch (days.kind) {
    case 'every-day':
      return texts.say(words.everyDay, { 0: times, zone });
    case 'weekdays':
      return texts.say(isSimple ? words.onWeekdays : words.weekdays, { 0: times, zone });
    case 'weekends':
      return texts.say(words.weekends, { 0: times, zone });
    case 'weekday-range':
      return texts.say(words.dayRange, onDays);
    case 'weekday-list':
      return texts.say(words.every, onDays);
    case 'yearly-date':
      return texts.say(words.everyYear, onDays);
    case 'month-days':
      return texts.say(isSimple && days.days.length === 1 ? words.monthly : words.monthDays, onDays);
    case 'month-day-range':
    case 'nth-weekday':
      return texts.say(words.monthDays, onDays);
    default:
      return unreachable(days);
  }
}

const DAY_KINDS = {
  'every-day': 'everyday',
  weekdays: 'weekdays',
  weekends: 'weekends',
  'weekday-range': 'weekdayrange',
  'weekday-list': 'weekdaylist',
  'month-days': 'monthdays',
  'month-day-range': 'monthdays',
  'nth-weekday': 'monthdays',
  'yearly-date': 'yearlydate',
};

function describeIntervalSchedule(
  texts: Texts,
  days: ScheduleDays,
  { every, window }: Interval,
  { words, zone }: Wording,
) {
  const names = dayNamesOf(texts, days);
  const atMinute = every.kind === 'every-hours' ? every.atMinute : 0;
  const frequencies = {
    'every-minutes': 'minutes',
    'every-hours': atMinute === 0 ? 'hours' : 'hoursAtMinute',
    'hour-at-minutes': 'hourAtMinutes',
  };
  const minutes = every.kind === 'hour-at-minutes' ? every.minutes : [];
  return texts.say(words.interval, {
    frequency: frequencies[every.kind],
    amount: every.kind === 'hour-at-minutes' ? 1 : every.amount,
    atMinute: minuteOf(texts, atMinute),
    atMinutes: listOf(
      texts,
      minutes.map((minute) => minuteOf(texts, minute)),
    ),
    dayKind: DAY_KINDS[days.kind],
    dayRange: names,
    dayList: names,
    monthDay: names,
    windowKind: String(window !== null),
    from: window ? clockTimeOf(texts, window.from) : '',
    to: window ? clockTimeOf(texts, window.to) : '',
    zone,
  });
}
