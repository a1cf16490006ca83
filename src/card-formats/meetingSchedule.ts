import { FREQUENCIES, WEEKDAYS, WEEKS_OF_MONTH } from '../foundation/model/meetings/repeatWords.ts';
import {
  type Check,
  type Checked,
  flag,
  listOf,
  oneOf,
  optional,
  passes,
  record,
  variants,
} from './checks/checks.ts';
import { count, epochMs, timeOfDay, timeZone } from './checks/commonFields.ts';

const weekday = oneOf(WEEKDAYS);

/** Laxer than the rules for a new schedule: what a Bot already holds is shown as it stands. */
const repeat = record({
  frequency: oneOf(FREQUENCIES),
  interval: count,
  time: timeOfDay,
  timezone: timeZone,
  daysOfWeek: optional(listOf(weekday, 0, Infinity)),
  monthDay: optional(count),
  month: optional(count),
  weekdayOfMonth: optional(record({ week: oneOf(WEEKS_OF_MONTH), day: weekday })),
});

/** Only adds to what a schedule says, so a wrong one is as good as none. */
const firstTime: Check<unknown> = () => undefined;

/** When a Bot is to join a meeting. */
export const meetingSchedule = variants('kind', {
  once: record({ replaces: flag, atMs: epochMs }),
  recurring: record({
    replaces: flag,
    repeat,
    startingFromMs: firstTime,
    firstAtMs: firstTime,
  }),
  calendar: record({ replaces: flag, series: flag }),
});
export type MeetingSchedule = Checked<typeof meetingSchedule>;

type Recurring = Extract<MeetingSchedule, { kind: 'recurring' }>;

/** The first meeting of several, as far as it is known. */
export const firstMeetingMsOf = ({ firstAtMs, startingFromMs }: Recurring): number | undefined =>
  [firstAtMs, startingFromMs].find((atMs) => passes(epochMs, atMs));
