import type { BotMeeting, BotMeetings } from '../../../contracts/host/meetings.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { repeatSchedule } from '../../../foundation/model/meetings/repeatSchedule.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { AgentsMethods } from '../../../proto/duzaziru/v1/agents_pb.js';
import {
  MeetingsMethods,
  type OrvoBotMeetingRepeat,
  type OrvoBotServerMeeting,
} from '../../../proto/duzaziru/v1/meetings_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import { type BotClientDeps, botClient } from '../clients/botClient.ts';

const MeetingsService = serviceOf('duzaziru.v1.OrvoBotService', AgentsMethods, MeetingsMethods);

export interface MeetingsControllerDeps extends BotClientDeps {
  /** Whether the service lets this user's Bots join meetings. */
  isEnabled(): boolean;
}

/** The meetings that Bots attend. The backend keeps them, and the Bot is its guest there. */
export function createMeetingsController({ isEnabled, ...deps }: MeetingsControllerDeps) {
  const { service, callOptions } = botClient(MeetingsService, deps);
  const reported = async (leg: string, call: Promise<unknown>): Promise<void> => {
    try {
      await call;
    } catch (error) {
      reportDesktopEdgeFailure('meetings', leg, error);
      throw error;
    }
  };
  return {
    async listOrvoBotAgentMeetings({ agentId, fresh }): Promise<BotMeetings> {
      if (!isEnabled()) return { visible: false, meetings: [] };
      const { visible, meetings, ownMeetingIds, startedMeetingIds } =
        await service().listOrvoBotAgentMeetings({ agentId, fresh }, callOptions);
      return {
        visible,
        meetings: meetings.map((meeting) => ({
          ...meetingOf(meeting),
          isOwn: ownMeetingIds.includes(meeting.meetingId),
          isStartedByViewer: startedMeetingIds.includes(meeting.meetingId),
        })),
      };
    },
    leaveMeeting: (meeting) =>
      reported('meeting-server-leave', service().leaveOrvoBotServerMeeting(meeting, callOptions)),
    updateMeetingSettings: (change) =>
      reported('meeting-server-settings', service().updateOrvoBotMeetingSettings(change, callOptions)),
  } satisfies Partial<MainEdgeHandlers>;
}

export type MeetingsController = ReturnType<typeof createMeetingsController>;

const msOf = (wire: bigint | undefined) => (wire === undefined ? undefined : Number(wire));

export const meetingOf = (wire: OrvoBotServerMeeting): Omit<BotMeeting, 'isOwn' | 'isStartedByViewer'> => ({
  meetingId: wire.meetingId,
  status: wire.status,
  provider: wire.provider,
  isCalendarLinked: wire.calendarLinked,
  requestedAtMs: Number(wire.requestedAtMs),
  settings: { interactive: wire.settings?.interactive, shouldCameraOn: wire.settings?.shouldCameraOn },
  ...withoutAbsent({
    title: wire.title || undefined,
    liveAtMs: msOf(wire.liveAtMs),
    endedAtMs: msOf(wire.endedAtMs),
    // Better no schedule than one that tells the wrong day.
    repeat: wire.repeat && repeatSchedule.parse(repeatOf(wire.repeat)),
  }),
});

export const repeatOf = ({ weekdayOfMonth, ...repeat }: OrvoBotMeetingRepeat) =>
  withoutAbsent({
    frequency: repeat.frequency,
    interval: repeat.interval,
    daysOfWeek: repeat.daysOfWeek,
    monthDay: repeat.monthDay,
    month: repeat.month,
    time: repeat.time,
    timezone: repeat.timezone,
    weekdayOfMonth: weekdayOfMonth && { week: weekdayOfMonth.week, day: weekdayOfMonth.day },
  });
