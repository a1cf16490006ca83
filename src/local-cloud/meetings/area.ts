import type { MessageInitShape } from '@bufbuild/protobuf';
import { DAY_MS, HOUR_MS } from '../../foundation/timing/durations.ts';
import {
  AgentsMethods,
  type ListOrvoBotAgentMeetingsResponseSchema,
  OrvoBotMeetingsVisibility,
} from '../../proto/duzaziru/v1/agents_pb.js';
import type { OrvoBotMeetingRequestLogEventSchema } from '../../proto/duzaziru/v1/meeting_log_pb.js';
import { MeetingsMethods } from '../../proto/duzaziru/v1/meetings_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { Refused } from '../world/refused.ts';
import { JOINING_MS, type KeptMeeting, meetingsOf } from './meetings.ts';

/** Callers that don't ask for a fresh list may get one this old. */
const LIST_KEPT_MS = 10_000;

const PAST_TITLES = ['Harbour planning', 'Budget', 'Roof, second look', 'Regatta'];

/** Meetings that a Bot attends. Nobody speaks in them; a Bot is let in after a moment, and stays until it is sent away. */
export function meetingArea({ clock }: CloudParts): CloudArea {
  const lists = new Map<
    string,
    { atMs: number; list: MessageInitShape<typeof ListOrvoBotAgentMeetingsResponseSchema> }
  >();
  const meeting: Script = async (turn) => {
    if (turn.account.bots.require(turn.prompt.agentId).runsOn !== 'server')
      return turn.say('Only Bots on the server go to meetings. Ask Juniper.');
    const meetings = meetingsOf(turn.account, turn.prompt.agentId, clock);
    const ofTeammate = { userId: 9002, title: 'Ines’s call', provider: 'ZOOM' };
    if (turn.rest === 'past') {
      for (let index = 12; index > 0; index--) {
        const requestedAtMs = Math.round(clock.now()) - index * 2 * DAY_MS;
        const title = PAST_TITLES[index % PAST_TITLES.length]!;
        meetings.add({ title, provider: 'ZOOM', requestedAtMs, endedAtMs: requestedAtMs + HOUR_MS });
      }
      return turn.say('I have been to twelve meetings.');
    }
    if (turn.rest === 'weekly') {
      const repeat = { frequency: 'weekly', interval: 1, time: '09:30', timezone: 'Europe/Lisbon' } as const;
      meetings.add({
        title: 'Harbour planning',
        provider: 'MICROSOFT_TEAMS',
        repeat: { ...repeat, daysOfWeek: ['mon', 'thu'] },
      });
      return turn.say('I’ll be there every time.');
    }
    meetings.add(turn.rest === 'teammate' ? ofTeammate : { title: 'House meeting', provider: 'GOOGLE_MEET' });
    clock.schedule(JOINING_MS + 50, meetings.tell);
    return turn.say('I’m joining now, and I’ll take notes.');
  };

  return {
    gates: { tamb_pitman: true },
    scripts: { Meetings: { meeting } },
    methods: [
      backendMethods('OrvoBotService', AgentsMethods, {
        listOrvoBotAgentMeetings({ agentId, fresh }, context) {
          const account = callerOf(context);
          const key = `${account.identity.userId} ${agentId}`;
          const known = lists.get(key);
          if (!fresh && known && clock.now() - known.atMs < LIST_KEPT_MS) return known.list;
          const { list, isManager, statusOf } = meetingsOf(account, agentId, clock);
          const own = list().filter(({ userId }) => userId === account.identity.userId);
          const ownIds = own.map(({ meetingId }) => meetingId);
          const answer = {
            visible: isManager || own.length > 0,
            visibility: OrvoBotMeetingsVisibility.MANAGERS,
            meetings: (isManager ? list() : own).map((kept) => onWire(kept, agentId, statusOf(kept))),
            ownMeetingIds: ownIds,
            startedMeetingIds: ownIds,
          };
          lists.set(key, { atMs: clock.now(), list: answer });
          return answer;
        },
      }),
      backendMethods('OrvoBotService', MeetingsMethods, {
        listOrvoBotServerMeetings({ agentId, sinceMs }, context) {
          const { isManager, list, statusOf } = meetingsOf(callerOf(context), agentId, clock);
          const since = list().filter((kept) => isManager && kept.requestedAtMs >= Number(sinceMs));
          return { meetings: since.map((kept) => onWire(kept, agentId, statusOf(kept))) };
        },
        getOrvoBotMeetingRecord({ agentId, meetingId }, context) {
          const { isManager, list, statusOf } = meetingsOf(callerOf(context), agentId, clock);
          const kept = list().find((one) => isManager && one.meetingId === meetingId);
          if (!kept) throw new Refused('not-found', 'The Bot wasn’t at that meeting.');
          const event = (
            atMs: number,
            of: MessageInitShape<typeof OrvoBotMeetingRequestLogEventSchema>['event'],
          ) => ({
            atMs: BigInt(atMs),
            event: of,
          });
          const { requestedAtMs, endedAtMs } = kept;
          return {
            meeting: onWire(kept, agentId, statusOf(kept)),
            channelClosed: endedAtMs !== undefined,
            requestLog: [
              event(requestedAtMs, { case: 'listener', value: { enabled: true } }),
              ...(endedAtMs === undefined ? [] : [event(endedAtMs, { case: 'closed', value: {} })]),
            ],
          };
        },
        leaveOrvoBotServerMeeting({ agentId, meetingId }, context) {
          meetingsOf(callerOf(context), agentId, clock).leave(meetingId);
          return {};
        },
        updateOrvoBotMeetingSettings({ agentId, meetingId, settings }, context) {
          const { interactive, shouldCameraOn } = settings ?? {};
          meetingsOf(callerOf(context), agentId, clock).change(meetingId, { interactive, shouldCameraOn });
          return {};
        },
      }),
    ],
  };
}

const onWire = (kept: KeptMeeting, agentId: string, status: string) => ({
  agentId,
  status,
  meetingId: kept.meetingId,
  title: kept.title,
  provider: kept.provider,
  repeat: kept.repeat,
  settings: kept.settings,
  requestedAtMs: BigInt(kept.requestedAtMs),
  // A meeting that repeats never begins here.
  ...(status !== 'JOINING' && !kept.repeat && { liveAtMs: BigInt(kept.requestedAtMs + JOINING_MS) }),
  ...(kept.endedAtMs !== undefined && { endedAtMs: BigInt(kept.endedAtMs) }),
});
