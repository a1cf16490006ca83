import type { Routine } from '../../../../contracts/coordinator/routine.ts';
import type { BotMeeting } from '../../../../contracts/host/meetings.ts';
import type { TeamBotAutomation } from '../../../../contracts/host/teamBotAutomations.ts';
import { isSpent, nextRunOf } from '../../../../foundation/model/schedules/routineTimes.ts';

type RoutineItem =
  | { kind: 'automation'; key: string; automation: Routine }
  | { kind: 'teammate-automation'; key: string; automation: TeamBotAutomation };
export type ScheduleItem = RoutineItem | { kind: 'meeting'; key: string; meeting: BotMeeting };

export interface BotRoutines {
  automations: readonly Routine[];
  teammateAutomations: readonly TeamBotAutomation[];
}

/** Without a trigger that this version can read, the words that came with it are shown. */
export const triggerOf = ({ triggerPresentation }: TeamBotAutomation): Routine['trigger'] =>
  triggerPresentation?.trigger ?? {};

/** All routines, oldest first, so that a switch moves no row. */
export const allRoutinesOf = ({ automations, teammateAutomations }: BotRoutines): RoutineItem[] =>
  [
    ...automations.map((automation) => ({
      kind: 'automation' as const,
      key: `automation:${automation.id}`,
      automation,
    })),
    ...teammateAutomations.map((automation) => ({
      kind: 'teammate-automation' as const,
      key: `teammate-automation:${automation.automationId}`,
      automation,
    })),
  ].sort((a, b) => a.automation.createdAt - b.automation.createdAt);

/**
 * Meetings come first, then routines: the soonest, those that wait for an event, and the paused ones. With `isMerged`,
 * teammates' routines are sorted among the viewer's own; otherwise they follow in the given order.
 */
export function profileScheduleOf(
  { meetings, ...routines }: BotRoutines & { meetings: readonly BotMeeting[] },
  view: { nowMs: number; timeZone: string; openedId?: string | undefined; isMerged?: boolean },
): ScheduleItem[] {
  const { nowMs, timeZone, openedId, isMerged = false } = view;
  const given = routines.teammateAutomations.map(({ automationId }) => automationId);
  const coming = allRoutinesOf(routines)
    .flatMap((item) => {
      const isOwn = item.kind === 'automation';
      const timed = isOwn ? item.automation : { ...item.automation, trigger: triggerOf(item.automation) };
      // A link may lead to a routine that is over.
      if (isSpent(timed, nowMs, timeZone) && !(isOwn && item.automation.id === openedId)) return [];
      const atMs = timed.isEnabled ? nextRunOf(timed, nowMs, timeZone) : null;
      if (!isMerged && item.kind === 'teammate-automation')
        return { item, rank: 2, atMs: given.indexOf(item.automation.automationId) };
      return { item, rank: Number(!timed.isEnabled), atMs: atMs ?? Number.MAX_SAFE_INTEGER };
    })
    .sort((a, b) => a.rank - b.rank || a.atMs - b.atMs)
    .map(({ item }) => item);
  const atMeetings = meetings.map((meeting) => ({
    kind: 'meeting' as const,
    key: `meeting:${meeting.meetingId}`,
    meeting,
  }));
  return [...atMeetings, ...coming];
}
