import { expect, test } from 'vitest';
import { englishTexts } from '../../messages/testing/englishTexts.ts';
import { agentDisplayName, type NamedConversation } from './agentDisplayName.ts';
import { matchesGeneratedGroupName } from './generatedGroupName.ts';
import { listStylesOf } from './listStyles.ts';

const long = 'L'.repeat(90);
const bots = ['Ash', 'Bay', 'Cy', 'Dee', long].map((name) => ({ id: name, name }));
const people = (...names: string[]) => ({ people: names.map((displayName) => ({ displayName })) });
const byUser = { namedBy: 'user' };

test.each([
  ['a Bot without a name', ' ', '', { isGroup: false }, { name: 'New Bot' }],
  ['an unnamed group of one member', 'Group', 'Ash', {}, { name: 'Ash' }],
  ['a named group of one member', 'Research', 'Ash', byUser, { name: 'Research', subtitle: 'Ash' }],
  ['a group named like its member', 'Ash', 'Ash', byUser, { name: 'Ash' }],
  ['an unnamed group that one member has left', 'Ash, Bay, Cy', 'Ash Cy', {}, { name: 'Ash, Cy' }],
  ['a group with “and” that one member has left', 'Ash, Bay, and Cy', 'Ash Cy', {}, { name: 'Ash and Cy' }],
  ['a named group that one member has left', 'Ash, Bay, Cy', 'Ash Cy', byUser, { name: 'Ash, Bay, Cy' }],
  ['a group that names a Bot gone from the roster', 'Ash, Eve, Cy', 'Ash Cy', {}, { name: 'Ash, Eve, Cy' }],
  ['a group that all its named members have left', 'Ash, Bay', 'Cy Dee', {}, { name: 'Ash, Bay' }],
  ['a group whose name was cut off', `Ash, Bay, ${long}`.slice(0, 80), 'Ash Bay', {}, { name: 'Ash, Bay' }],
  ['people in another order', 'Ada, Ash, and Bo', 'Ash', people('Ada', 'Bo'), { name: 'Ada and Bo' }],
  ['a group with one person left', 'Ada, Ash', 'Ash', people('Ada'), { name: 'Ash' }],
  ['people under a typed name', 'Lunch', 'Ash', people('Ada', 'Bo'), { name: 'Lunch' }],
] satisfies [string, string, string, Partial<NamedConversation>, object][])(
  'the name shown for %s',
  (_, name, members, fields, want) => {
    const group = { id: 'g', name, isGroup: true, memberIds: members.split(' '), ...fields };
    expect(agentDisplayName(group, [...bots, group], englishTexts)).toEqual(want);
  },
);

test('a group name is matched without delay, even if many members have the same name', () => {
  const { primary } = listStylesOf('en');
  const rest = Array.from({ length: 14 }, () => 'A');
  expect(matchesGeneratedGroupName(`${primary.join(rest)}!`, { first: null, rest }, primary)).toBe(false);
});
