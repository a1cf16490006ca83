import { expect, test } from 'vitest';
import { isAccessShared, publishStateOf } from './botSharing.ts';

const untouched = { name: ' New team bot ', description: ' ' };
const named = { name: 'Ada', description: '' };
const team = { visibility: 'team', published: true } as const;

test.each([
  ["a user's own Bot", { ...untouched, published: false }, 'published'],
  ['a named Bot', { ...named, ...team }, 'published'],
  ['a Bot that nobody has set up', { ...untouched, ...team }, 'hidden_in_setup'],
  ['a withdrawn Bot', { ...named, ...team, published: false }, 'unpublished'],
  [
    'a Bot for invited people',
    { ...named, ...team, published: false, isAccessGrantsOnly: true },
    'published',
  ],
])('%s is %3$s', (_, bot, state) => {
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
