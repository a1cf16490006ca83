import type { MeetingSettings } from '../../foundation/model/meetings/meetingSettings.ts';
import type { RepeatSchedule } from '../../foundation/model/meetings/repeatSchedule.ts';

/** A Bot at a meeting, or on its way to one. */
export interface BotMeeting {
  meetingId: string;
  /** `JOINING` and `LIVE` while the Bot is in the call. */
  status: string;
  provider: string;
  title?: string;
  repeat?: RepeatSchedule;
  isCalendarLinked: boolean;
  requestedAtMs: number;
  liveAtMs?: number;
  /** Set once the meeting is over for the Bot, however it ended. */
  endedAtMs?: number;
  settings: MeetingSettings;
  isOwn: boolean;
  /** Nobody else may change the settings. */
  isStartedByViewer: boolean;
}

export interface BotMeetings {
  /** Whether the viewer may know of the meetings at all. */
  visible: boolean;
  meetings: BotMeeting[];
}
