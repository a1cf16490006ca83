import type { BotMeeting } from '../../../contracts/host/meetings.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { OrvoBotMeetingSettingsState } from '../../../foundation/model/meetings/meetingSettings.ts';
import { repeatSchedule } from '../../../foundation/model/meetings/repeatSchedule.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import {
  MeetingsMethods,
  type OrvoBotMeetingRepeat,
  type OrvoBotServerMeeting,
} from '../../../proto/duzaziru/v1/meetings_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../clients/botClient.ts';
import { type MeetingObservabilityEvent, meetingObservabilityEvent } from './meetingObservabilityEvent.ts';
import { meetingOf, repeatOf } from './meetingsController.ts';

const MeetingsService = serviceOf('duzaziru.v1.OrvoBotService', MeetingsMethods);

/** A meeting as the backend keeps it, with what is worth a look. */
export interface ServerMeeting extends Omit<BotMeeting, 'isOwn' | 'isStartedByViewer'> {
  /** The settings that somebody has changed, such as "Camera off". */
  changedSettings: string[];
  /** Why pages don't show when it repeats. */
  repeatProblem?: string;
}

export interface MeetingRecord {
  meeting: ServerMeeting | null;
  machineId: string;
  displayName: string;
  failure: string;
  isChannelClosed: boolean;
  summary: { text: string; updatedAtMs: number | null; throughSegment: number | null } | null;
  summaryWindows: number;
  transcript: { atMs: number; text: string }[];
  /** More than `transcript` holds when that was cut. */
  transcriptTotal: number;
  /** Null when the backend couldn't read it. */
  requestLog: MeetingObservabilityEvent[] | null;
  isRequestLogCut: boolean;
}

export interface MeetingDiagnosticsDeps extends BotClientDeps {
  /** Whether the service lets this user's Bots join meetings. */
  isEnabled(): boolean;
  /** The Bot whose chat the user has open. */
  viewingAgentId(): string | null;
  now(): number;
}

/** What the backend knows of the meetings of the Bot that the user is viewing, for finding faults. */
export function createMeetingDiagnostics({
  isEnabled,
  viewingAgentId,
  now,
  ...deps
}: MeetingDiagnosticsDeps) {
  const { service, callOptions } = botClient(MeetingsService, deps);
  const sinceMs = BigInt(Math.round(now()));
  /** The last known ones, by Bot. */
  const known = new Map<string, ServerMeeting[]>();

  const read = async (agentId: string): Promise<ServerMeeting[]> => {
    try {
      const { meetings } = await service().listOrvoBotServerMeetings({ agentId, sinceMs }, callOptions);
      const read = meetings.map(serverMeetingOf);
      known.set(agentId, read);
      return read;
    } catch (error) {
      reportDesktopEdgeFailure('meetings', 'meeting-server-list', error);
      return known.get(agentId) ?? [];
    }
  };
  return {
    /** Forgets what was read, for instance when the account has left. */
    clear: () => known.clear(),
    async observability() {
      const gateEnabled = isEnabled();
      const agentId = viewingAgentId();
      if (!gateEnabled) known.clear();
      return {
        gateEnabled,
        agentId,
        serverMeetings: gateEnabled && agentId !== null ? await read(agentId) : [],
      };
    },
    async record(meeting: { agentId: string; meetingId: string }): Promise<MeetingRecord> {
      const record = await service().getOrvoBotMeetingRecord(meeting, callOptions);
      return {
        meeting: record.meeting ? serverMeetingOf(record.meeting) : null,
        machineId: record.machineId,
        displayName: record.displayName,
        failure: record.failure,
        isChannelClosed: record.channelClosed,
        summary:
          record.summaryText === undefined
            ? null
            : {
                text: record.summaryText,
                updatedAtMs: Number(record.summaryUpdatedAtMs ?? 0) || null,
                throughSegment: record.summaryThroughSegment ?? null,
              },
        summaryWindows: record.summaryWindows,
        transcript: record.transcript.map(({ atMs, text }) => ({ atMs: Number(atMs), text })),
        transcriptTotal: record.transcriptTotal,
        requestLog: record.requestLogUnavailable
          ? null
          : record.requestLog.flatMap(meetingObservabilityEvent),
        isRequestLogCut: record.requestLogTruncated,
      };
    },
  };
}

export type MeetingDiagnostics = ReturnType<typeof createMeetingDiagnostics>;

function serverMeetingOf(wire: OrvoBotServerMeeting): ServerMeeting {
  const meeting = meetingOf(wire);
  return {
    ...meeting,
    changedSettings: OrvoBotMeetingSettingsState.nonDefaultDescriptions(meeting.settings),
    ...withoutAbsent({ repeatProblem: wire.repeat && !meeting.repeat ? problemOf(wire.repeat) : undefined }),
  };
}

/** On the wire, an empty list of days stands for none. */
const problemOf = (wire: OrvoBotMeetingRepeat) =>
  repeatSchedule.problemOf(
    withoutAbsent({
      ...repeatOf(wire),
      daysOfWeek: wire.daysOfWeek.length > 0 ? wire.daysOfWeek : undefined,
    }),
  );
