import { randomUUID } from 'node:crypto';
import type { Clock } from '../../foundation/clock.ts';
import type { MeetingSettings } from '../../foundation/model/meetings/meetingSettings.ts';
import type { RepeatSchedule } from '../../foundation/model/meetings/repeatSchedule.ts';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import { savedWithOwner, requireBotFor, tellUsersOf } from '../sharing/botAccess.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { mayManageBot } from '../world/bot.ts';
import { Refused } from '../world/refused.ts';

/** How long a Bot waits to be let in. */
export const JOINING_MS = 3000;

export interface KeptMeeting {
  meetingId: string;
  title: string;
  provider: string;
  /** Who took the Bot along. */
  userId: number;
  requestedAtMs: number;
  endedAtMs?: number;
  /** A meeting that repeats waits for its next time. */
  repeat?: RepeatSchedule;
  settings: MeetingSettings;
}

/** The meetings of a Bot on the server, as one of its users may see them. */
export function meetingsOf(account: CloudAccount, agentId: string, clock: Pick<Clock, 'now'>) {
  const original = requireBotFor(account, agentId, 'use');
  const isManager = mayManageBot(account.bots.require(agentId));
  const kept = savedWithOwner<KeptMeeting[]>(account, agentId, 'meetings', () => []);
  const { userId } = account.identity;

  const statusOf = ({ endedAtMs, repeat, requestedAtMs }: KeptMeeting) => {
    if (endedAtMs !== undefined) return 'ENDED';
    if (repeat) return 'SCHEDULED';
    return clock.now() < requestedAtMs + JOINING_MS ? 'JOINING' : 'LIVE';
  };
  const tell = () => tellUsersOf(original, 'agent-meetings-changed');
  function required(meetingId: string): KeptMeeting {
    const meeting = kept.find((one) => one.meetingId === meetingId && one.endedAtMs === undefined);
    if (!meeting || (!isManager && meeting.userId !== userId))
      throw new Refused('not-found', 'The Bot isn’t at that meeting.');
    return meeting;
  }
  return {
    isManager,
    list: () => kept,
    statusOf,
    tell,
    add(meeting: Pick<KeptMeeting, 'title' | 'provider'> & Partial<KeptMeeting>): void {
      kept.push({
        meetingId: randomUUID(),
        userId,
        requestedAtMs: Math.round(clock.now()),
        settings: {},
        ...meeting,
      });
      tell();
    },
    leave(meetingId: string): void {
      required(meetingId).endedAtMs = Math.round(clock.now());
      tell();
    },
    change(meetingId: string, change: MeetingSettings): void {
      const meeting = required(meetingId);
      if (meeting.userId !== userId)
        throw new Refused('forbidden', 'Only the person who added the Bot may change that.');
      const isInCall = ['JOINING', 'LIVE'].includes(statusOf(meeting));
      if (isInCall && (change.shouldCameraOn || change.interactive !== undefined))
        throw new Refused('conflict', 'During a call, the camera can be turned off, and nothing else.');
      meeting.settings = { ...meeting.settings, ...withoutAbsent(change) };
      tell();
    },
  };
}
