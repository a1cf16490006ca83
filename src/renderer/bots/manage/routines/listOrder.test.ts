import { expect, test } from 'vitest';
import type { Routine } from '../../../../contracts/coordinator/routine.ts';
import type { TeamBotAutomation } from '../../../../contracts/host/teamBotAutomations.ts';
import type { BotMeeting } from '../../../../contracts/host/meetings.ts';
import { profileScheduleOf } from './listOrder.ts';

const createdAt = Date.UTC(2026, 0, 1);
const own = (id: string, trigger: object, isEnabled = true) =>
  ({ id, trigger, isEnabled, createdAt }) as Routine;
const cron = (schedule: string, once = false) => ({ type: 'cron', schedule, once });

test('a profile lists meetings first, then everybody’s routines by their next run, without those that are over', () => {
  const automations = [
    own('paused', cron('0 8 * * *'), false),
    own('hook', { type: 'webhook' }),
    own('over', cron('0 9 1 2 *', true)),
    own('yearly', cron('0 9 1 2 *')),
    own('morning', cron('0 9 * * *')),
  ];
  const noon: Partial<TeamBotAutomation> = {
    automationId: 'noon',
    triggerPresentation: { version: 1, trigger: cron('0 12 * * *') },
    isEnabled: true,
    createdAt,
  };
  const keysOf = (openedId?: string, isMerged = true) =>
    profileScheduleOf(
      {
        automations,
        teammateAutomations: [noon as TeamBotAutomation],
        meetings: [{ meetingId: 'call' } as BotMeeting],
      },
      { nowMs: Date.UTC(2026, 2, 1), timeZone: 'UTC', openedId, isMerged },
    ).map(({ key }) => key.split(':')[1]);
  expect(keysOf()).toEqual(['call', 'morning', 'noon', 'yearly', 'hook', 'paused']);
  expect(keysOf('over')).toContain('over');
  expect(keysOf(undefined, false)).toEqual(['call', 'morning', 'yearly', 'hook', 'paused', 'noon']);
});
