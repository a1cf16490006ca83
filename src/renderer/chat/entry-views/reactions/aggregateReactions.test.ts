import { expect, test } from 'vitest';
import { aggregateReactions } from './aggregateReactions.ts';

const reactions = [
  { emoji: '👍', by: 'pip' },
  { emoji: '👍', by: 'pip' },
  { emoji: '❤️', by: 'me' },
  { emoji: '👍', by: 'ada' },
];

test('each emoji has one item, and the owner’s reaction is not a member’s own', () => {
  const items = aggregateReactions(reactions, { viewerAuthId: 'ada', viewerIsOwner: false });
  expect(
    items.map(({ emoji, count, isMine, reactors }) => [emoji, count, isMine, reactors.map(({ id }) => id)]),
  ).toEqual([
    ['👍', 3, true, ['pip', 'ada']],
    ['❤️', 1, false, ['me']],
  ]);
});
