import { expect, test } from 'vitest';
import { isAccessShared, publishStateOf } from './botSharing.ts';

const untouched = { name: ' New team bot ', description: ' ' };
const named = { name: 'Ada', description: '' };
const team = { visibility: 'team', published: true } as const;

test.each([
  ["a user's own Bot", 'published', { ...untouched, published: false }],
  ['a named Bot', 'published', { ...named, ...team }],
  ['a Bot that nobody has set up', 'hidden_in_setup', { ...untouched, ...team }],
  ['a withdrawn Bot', 'unpublished', { ...named, ...team, published: false }],
  [
    'a Bot for invited people',
    'published',
    { ...named, ...team, published: false, isAccessGrantsOnly: true },
  ],
])('%s is %s', (_, state, bot) => {
  expect(publishStateOf(bot)).toBe(state);
});

test('access is shared once anybody but the creator has it', () => {
  const user = (userId: number) => ({ principal: { kind: 'user', userId } });
  const access = (...entries: { principal: { kind: string } }[]) => ({
    teamRowOn: false,
    creatorUserId: 1,
    entries,
  });

  expect(isAccessShared(access(user(1)))).toBe(false);
  expect(isAccessShared({ ...access(), teamRowOn: true })).toBe(true);
  expect(isAccessShared(access(user(1), user(2)))).toBe(true);
  expect(isAccessShared(access({ principal: { kind: 'group' } }))).toBe(true);
});
