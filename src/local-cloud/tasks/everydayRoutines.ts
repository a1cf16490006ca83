import type { Person } from '../world/bot.ts';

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
  id: 'weekly-report',
  name: 'Weekly report',
  prompt: 'Write the weekly report.',
  trigger: cron('0 9 * * 1'),
};

/** By the id of a Bot that accounts begin with. */
export const STARTING_ROUTINES: Record<string, readonly StartingRoutine[]> = {
  'bot-server': [weeklyReport],
  'bot-wren': [
    {
      id: 'morning-brief',
      name: 'Morning brief',
      prompt: 'Tell me what is due today, in five lines.',
      trigger: cron('30 8 * * 1-5'),
    },
    {
      id: 'month-books',
      name: 'Close the books',
      prompt: 'List last month’s open invoices.',
      trigger: cron('CRON_TZ=Europe/Lisbon 0 9 1-7 * 1'),
    },
    {
      id: 'orders',
      name: 'Order questions',
      prompt: 'Draft an answer.',
      isEnabled: false,
      trigger: { type: 'slack', channel: '#orders', match: { kind: 'keyword', keyword: 'delivery' } },
    },
    {
      id: 'shop-orders',
      name: 'New shop order',
      prompt: 'Note the order, and tell me what to pack.',
      trigger: { type: 'webhook' },
    },
  ],
  'bot-marlow': [
    {
      id: 'weekend-fares',
      name: 'Weekend fares',
      prompt: 'Look for cheap fares to the coast.',
      trigger: cron('0 10 * * 6,0'),
    },
    {
      id: 'saved-links',
      name: 'Saved links',
      prompt: 'Sum up the link that was saved.',
      trigger: { type: 'webhook' },
    },
  ],
  'bot-atlas': [
    { ...weeklyReport, isTeamRoutine: true },
    {
      id: 'old-quotes',
      name: 'Quotes about to lapse',
      prompt: 'List the quotes that lapse this week.',
      trigger: cron('0 15 * * 4'),
      runsAs: ines,
    },
    {
      id: 'site-changes',
      name: 'Changes to the website',
      prompt: 'Say what changed, in two lines.',
      runsAs: rhys,
      trigger: { type: 'github', repo: 'harbour/website', events: ['pr-merged'] },
    },
  ],
  'bot-ledger': [
    {
      id: 'overdue',
      name: 'Overdue invoices',
      prompt: 'List who hasn’t paid.',
      trigger: cron('0 9 1,15 * *'),
      runsAs: rhys,
      isTeamRoutine: true,
    },
  ],
};
