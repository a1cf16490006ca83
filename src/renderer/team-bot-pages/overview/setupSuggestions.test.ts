import { expect, test } from 'vitest';
import { setupSuggestionsOf } from './setupSuggestions.ts';

const written = ['a', 'b', 'c', 'd'].map((id) => ({ id }));

test.each([
  [{ kind: 'none' }, ['b'], 'a c d'],
  [{ kind: 'offered', step: 1, teams: 2 }, [], 'setup:slack setup:teams a'],
  [{ kind: 'pending' }, ['setup:slack'], 'undecided'],
  [{ kind: 'pending' }, ['setup:slack', 'setup:teams'], 'a b c'],
] as const)('with the offer %j and %j dismissed, the suggestions are “%s”', (offer, retired, shown) => {
  const result = setupSuggestionsOf('on', offer, written, retired);
  expect(result.kind === 'shown' ? result.rows.map(({ id }) => id).join(' ') : result.kind).toBe(shown);
});
