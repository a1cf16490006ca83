import { expect, test } from 'vitest';
import { claimZIndex } from './zIndexLevels.ts';

test('levels rise until every claim is released, once each', () => {
  const [first, second] = [claimZIndex(), claimZIndex()];
  first.release();
  first.release();
  const third = claimZIndex();
  for (const claim of [second, third]) claim.release();
  const again = [claimZIndex(), claimZIndex()];
  expect([first, second, third, ...again].map(({ zIndex }) => zIndex)).toEqual([100, 110, 120, 100, 110]);
  for (const claim of again) claim.release();
});
