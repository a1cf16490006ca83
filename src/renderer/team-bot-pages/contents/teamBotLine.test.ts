import { expect, test } from 'vitest';
import { type AgentRow, blankRow } from '../../client/roster/agentRow.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { teamBotLineOf } from './teamBotLine.ts';

const none = { plugins: 0, skills: 0, files: 0, secrets: 0 };
const shared = { viewerIsOwner: false, ownerDisplayName: 'Rhys' };

test.each<[Partial<AgentRow>, object, string]>([
  [shared, { skills: 1, plugins: 2 }, 'Rhys shares Wren with you. It knows how your team works, and which'],
  [
    { ...shared, ownerDisplayName: ' ' },
    { files: 1, secrets: 1 },
    'Your team shares Wren. It knows your team’s',
  ],
  [{ ...shared, viewerCanManage: true }, {}, 'You help manage Wren. It hasn’t learned anything'],
  [{ viewerIsOwner: true, published: false }, { plugins: 1 }, 'Wren is yours alone. It works with other'],
])('a Bot without a description is described from %o and %o', (row, brings, words) => {
  const bot: AgentRow = { ...blankRow('wren'), name: 'Wren', visibility: 'team', ...row };
  expect(teamBotLineOf(texts.get(), bot, { ...none, ...brings })).toContain(words);
});
