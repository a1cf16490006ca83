import { expect, test } from 'vitest';
import { reduceHeldBoundary } from './heldBoundary.ts';

test.each([
  ['an unread line that is drawn stays for its exit', {}, 5],
  ['an unread line that is not drawn goes at once', { isDrawn: false }, null],
  ['an unread line goes at once with reduced motion', { isMotionReduced: true }, null],
  ['a new boundary takes over', { liveBoundaryAt: 9 }, null],
])('%s', (_, change, heldBoundaryAt) => {
  const facts = { liveBoundaryAt: null, isDrawn: true, isMotionReduced: false, ...change };
  const state = reduceHeldBoundary({ liveBoundaryAt: 5, heldBoundaryAt: null }, facts);
  expect(state.heldBoundaryAt).toBe(heldBoundaryAt);
  // It runs on every render, so it has to come to rest.
  expect(reduceHeldBoundary(state, facts)).toBe(state);
});
