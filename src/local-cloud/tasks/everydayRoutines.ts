import type { Person } from '../world/bot.ts';
import { botIds, seededId } from '../world/setup/startingIds.ts';

export interface StartingRoutine {
  id: string;
  name: string;
  prompt: string;
  trigger: Record<string, unknown>;
  isEnabled?: boolean;
  /** The teammate who made it. */
  runsAs?: Person;
  isTeamRoutine?: boolean;
}

const cron = (schedule: string) => ({ type: 'cron', schedule });
const ines = { userId: 9002, displayName: 'Ines Duarte' };
const rhys = { userId: 9001, displayName: 'Rhys Howell' };

const weeklyReport = {
  id: seededId('weekly-report'),
  name: 'Weekly report',
  prompt: 'Write the weekly report.',
  trigger: cron('0 9 * * 1'),
};

/** By the id of a Bot that accounts begin with. */
export const STARTING_ROUTINES: Record<string, readonly StartingRoutine[]> = {
  [botIds.server]: [weeklyReport],
  [botIds.wren]: [
    {
      id: seededId('morning-brief'),
      name: 'Morning brief',
      prompt: 'Tell me what is due today, in five lines.',
      trigger: cron('30 8 * * 1-5'),
    },
    {
      id: seededId('month-books'),
      name: 'Close the books',
      prompt: 'List last month’s open invoices.',
      trigger: cron('CRON_TZ=Europe/Lisbon 0 9 1-7 * 1'),
    },
    {
      id: seededId('orders'),
      name: 'Order questions',
      prompt: 'Draft an answer.',
      isEnabled: false,
      trigger: { type: 'slack', channel: '#orders', match: { kind: 'keyword', keyword: 'delivery' } },
    },
    {
      id: seededId('shop-orders'),
      name: 'New shop order',
      prompt: 'Note the order, and tell me what to pack.',
      trigger: { type: 'webhook' },
    },
  ],
  [botIds.marlow]: [
    {
      id: seededId('weekend-fares'),
      name: 'Weekend fares',
      prompt: 'Look for cheap fares to the coast.',
      trigger: cron('0 10 * * 6,0'),
    },
    {
      id: seededId('saved-links'),
      name: 'Saved links',
      prompt: 'Sum up the link that was saved.',
      trigger: { type: 'webhook' },
    },
  ],
  [botIds.atlas]: [
    { ...weeklyReport, isTeamRoutine: true },
    {
      id: seededId('old-quotes'),
      name: 'Quotes about to lapse',
      prompt: 'List the quotes that lapse this week.',
      trigger: cron('0 15 * * 4'),
      runsAs: ines,
    },
    {
      id: seededId('site-changes'),
      name: 'Changes to the website',
      prompt: 'Say what changed, in two lines.',
      runsAs: rhys,
      trigger: { type: 'github', repo: 'harbour/website', events: ['pr-merged'] },
    },
  ],
  [botIds.ledger]: [
    {
      id: seededId('overdue'),
      name: 'Overdue invoices',
      prompt: 'List who hasn’t paid.',
      trigger: cron('0 9 1,15 * *'),
      runsAs: rhys,
      isTeamRoutine: true,
    },
  ],
};
