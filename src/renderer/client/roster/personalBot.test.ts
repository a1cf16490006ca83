import { expect, test } from 'vitest';
import { blankRow, SERVER_HARNESS } from './agentRow.ts';
import { pickPersonalBotTarget } from './personalBot.ts';

const bot = (id: string, fields: object = {}) => ({ ...blankRow(id), harness: SERVER_HARNESS, ...fields });
const agents = [
  bot('old', { updatedAt: 5 }),
  bot('new', { updatedAt: 1, lastActivityAt: 9 }),
  bot('as-new', { updatedAt: 9 }),
  bot('hidden', { isHiddenFromSidebar: true, updatedAt: 20 }),
  bot('boxed', { harness: undefined, updatedAt: 20 }),
  bot('teammates', { viewerIsOwner: false, updatedAt: 20 }),
  bot('shared', { visibility: 'team', updatedAt: 20 }),
];

test.each([
  [{ mainAgentId: 'old', selectedAgentId: 'new' }, 'none', 'old'],
  [{ mainAgentId: 'hidden', selectedAgentId: 'old' }, 'none', 'old'],
  [{ mainAgentId: 'boxed' }, 'none', undefined],
  [{ selectedAgentId: 'teammates' }, 'most-recent-bot', 'new'],
  [{ selectedAgentId: 'shared' }, 'most-recent-bot', 'new'],
  [{ mainAgentId: 'shared' }, 'none', 'shared'],
  [{}, 'most-recent-bot', 'new'],
] as const)('with %o, or else %s, the personal Bot is %s', (named, fallback, expected) => {
  expect(pickPersonalBotTarget({ agents, ...named, fallback })?.id).toBe(expected);
});
