import { expect, test } from 'vitest';
import { type AreaSearchFacts, areaSearchStateOf } from './areaSearch.ts';

const searched = {
  phase: 'found',
  isSearchable: true,
  isSettled: true,
  hasMoved: false,
  isWithinReach: true,
  hasSearched: true,
} as const;

test.each<[Partial<AreaSearchFacts>, string]>([
  [{ hasMoved: true }, 'offer'],
  [{ hasMoved: true, isSettled: false }, 'none'],
  [{ hasMoved: true, isWithinReach: false }, 'none'],
  [{ hasMoved: true, isSearchable: false }, 'none'],
  [{ hasMoved: true, phase: 'searching' }, 'searching'],
  [{ phase: 'failed' }, 'retry'],
  [{ phase: 'failed', isWithinReach: false }, 'failed'],
  [{ phase: 'unavailable' }, 'failed'],
])('with %j, the area search shows “%s”', (facts, state) =>
  expect(areaSearchStateOf({ ...searched, ...facts })).toBe(state),
);
