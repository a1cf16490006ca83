import {
  clockTimesText,
  scheduleDayPhrases,
  yearlyDateText,
} from '../../foundation/model/schedules/englishPhrases.ts';
import { scheduleDaysOf, scheduleTimesOf } from '../../foundation/model/schedules/patterns.ts';
import type { Trigger } from '../../foundation/model/schedules/routineTimes.ts';
import { readSchedule } from '../../foundation/model/schedules/schedule.ts';

/** Describes a routine's trigger in English, for those who can't read the trigger itself. */
export function triggerDescriptionOf({ type, schedule: written, once }: Trigger): string {
  if (type !== 'cron' || typeof written !== 'string') return `On a ${String(type)} event`;
  const date = once === true && yearlyDateText(written);
  if (date) return date;
  const schedule = readSchedule(written);
  if (schedule.kind !== 'cron') return written;
  const [days, times] = [scheduleDaysOf(schedule.fields), scheduleTimesOf(schedule.fields)];
  if (!days || !times) return written;
  const { lead, on } = scheduleDayPhrases(days);
  return times.kind === 'interval'
    ? `Several times a day${on ?? ''}`
    : `${lead} at ${clockTimesText(times.times)}`;
}
