import { expect, test } from 'vitest';
import { createZIndexLevels } from './zIndexLevels.ts';

test('z-index levels rise until all claims are released, and a new start value waits for that', () => {
  const levels = createZIndexLevels({ startZIndex: 100, step: 10 });
  const [first, second] = [levels.claimZIndex(), levels.claimZIndex()];
  first.release();
  first.release();
  const third = levels.claimZIndex();
  levels.configure({ startZIndex: 200.5, step: 0.5 });
  for (const claim of [second, third]) claim.release();
  const again = [levels.claimZIndex(), levels.claimZIndex()];
  expect([first, second, third, ...again].map(({ zIndex }) => zIndex)).toEqual([100, 110, 120, 200, 201]);
});
