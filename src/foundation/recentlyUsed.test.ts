import { expect, test } from 'vitest';
import { createRecentlyUsed } from './recentlyUsed.ts';

test('recently used values are kept, and one too large for the cache is made but not kept', () => {
  const made: string[] = [];
  const recent = createRecentlyUsed<{ size: number }>(3, ({ size }) => size);
  const ask = (key: string, size = 1) =>
    recent(key, () => {
      made.push(key);
      return { size };
    });
  for (const key of ['a', 'b', 'c', 'a', 'd', 'a', 'b']) ask(key);
  expect(made.join('')).toBe('abcdb');
  expect(ask('huge', 4)).toEqual({ size: 4 });
  ask('huge', 4);
  expect(made.join('')).toBe('abcdbhugehuge');
});
