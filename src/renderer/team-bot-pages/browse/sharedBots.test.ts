import { expect, test } from 'vitest';
import { type AgentRow, blankRow } from '../../client/roster/agentRow.ts';
import { shortOwnerLabelOf } from './ownerLabels.ts';
import { isInSidebar, sharedBotSectionsOf, teamBotMatchesQuery } from './sharedBots.ts';

const bot = (id: string, facts: Partial<AgentRow> = {}): AgentRow => ({
  ...blankRow(id),
  name: id,
  viewerIsOwner: false,
  isHiddenFromSidebar: true,
  ...facts,
});
const bots = [
  bot('team', { viewerAccess: 'team', teamRank: 0, ownerDisplayName: 'Rhys Howell' }),
  bot('group', { viewerAccess: 'group', teamRank: 1 }),
  bot('added', { viewerAccess: 'direct', teamRank: 2, isHiddenFromSidebar: false }),
  bot('third', { viewerAccess: 'direct', teamRank: 5 }),
  bot('first', { viewerAccess: 'direct', teamRank: 3 }),
  bot('second', { viewerAccess: 'direct', teamRank: 4 }),
];

test.each([
  ['', { recommended: 'first second third', popular: 'team group added' }],
  [' HOWELL ', { results: 'team' }],
  ['d', { results: 'second third added' }],
  ['nobody', {}],
])(
  'searching for “%s” lists the matching Bots, those shared directly with the user first',
  (query, expected) => {
    const sections = sharedBotSectionsOf({
      bots,
      matches: (one) => teamBotMatchesQuery(one, query, ({ name }) => name),
      isAdded: isInSidebar,
      isFiltered: query !== '',
    });
    const listed = sections.map((section) => [section.id, section.bots.map(({ id }) => id).join(' ')]);
    expect(Object.fromEntries(listed)).toEqual(expected);
  },
);

test.each([
  ['Rhys', 'Rhys'],
  [' Ana Maria  Sousa ', 'Ana S'],
  ['Ana Maria 3', 'Ana M'],
  ['Li 𠮷田', 'Li 𠮷'],
])('the owner %j is called %j', (ownerDisplayName, name) => {
  expect(shortOwnerLabelOf({ viewerIsOwner: false, ownerDisplayName })).toEqual({ kind: 'named', name });
});
