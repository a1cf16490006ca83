import type { SummaryCopy } from '../../../card-formats/approvalCopy.ts';
import { firstMeetingMsOf, type MeetingSchedule } from '../../../card-formats/meetingSchedule.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { MeetingSites } from '../../../foundation/model/meetings/meetingSites.ts';
import { describeMeetingStart, describeRecurringMeetingTime } from '../../meetings/meetingTimes.ts';
import { text } from './messages.ts';

type MeetingParams = Extract<SummaryCopy, { kind: 'unrequested_meeting' }>['params'];

interface Viewer {
  nowMs: number;
  timeZone: string;
}

/** Which meeting a Bot wants to join, and when. */
export function meetingLineOf(
  { meeting, site, meetingId, schedule }: MeetingParams,
  texts: Texts,
  viewer: Viewer,
): string {
  const known = site && MeetingSites.siteOf(site);
  const place = site && meetingId ? [known ? MeetingSites.names[known] : site, meetingId] : [meeting];
  if (!schedule) return place.join(' · ');
  const when = scheduleText(schedule, texts, viewer);
  return [...place, schedule.replaces ? texts.say(text.replacesSchedule, { schedule: when }) : when].join(
    ' · ',
  );
}

function scheduleText(schedule: MeetingSchedule, texts: Texts, viewer: Viewer): string {
  if (schedule.kind === 'once') return describeMeetingStart(texts, schedule.atMs, viewer);
  if (schedule.kind === 'calendar')
    return texts.say(schedule.series ? text.byCalendarSeries : text.byCalendar);
  const repeat = describeRecurringMeetingTime(texts, schedule.repeat, viewer.timeZone);
  const firstMs = firstMeetingMsOf(schedule);
  return firstMs === undefined
    ? repeat
    : texts.say(text.startingOn, { repeat, first: describeMeetingStart(texts, firstMs, viewer) });
}
