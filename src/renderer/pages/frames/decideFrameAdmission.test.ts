import { expect, test } from 'vitest';
import { decideFrameAdmission, type FrameBudgetEntry } from './decideFrameAdmission.ts';

const entry = (id: string, how = ''): FrameBudgetEntry => ({
  id,
  phase: how.includes('parked') ? 'parked' : 'live',
  contexts: id.startsWith('large') ? 4 : 1,
  visible: how.includes('visible'),
  pinned: how.includes('pinned'),
});

/** The budget has room for two frames. */
const cases: [
  string,
  others: FrameBudgetEntry[],
  candidate: FrameBudgetEntry,
  expected: string[] | 'park',
][] = [
  ['there is room', [entry('a')], entry('new', 'parked'), []],
  ['it lives already', [entry('a'), entry('b'), entry('c')], entry('new'), []],
  ['it isn’t looked at', [entry('a'), entry('b')], entry('new', 'parked'), 'park'],
  [
    'only as many go as it needs, and none that is seen',
    [entry('a', 'visible'), entry('b'), entry('c')],
    entry('new', 'parked visible'),
    ['b', 'c'],
  ],
  [
    'all others are seen',
    [entry('a', 'visible'), entry('b', 'visible')],
    entry('new', 'parked visible'),
    'park',
  ],
  [
    'the one in use takes the place of what is seen',
    [entry('a', 'visible pinned'), entry('b', 'visible')],
    entry('new', 'parked pinned'),
    ['b'],
  ],
  ['one in use comes even beyond the budget', [entry('a', 'pinned')], entry('large', 'parked pinned'), []],
  ['parked ones hold nothing', [entry('a'), entry('b', 'parked')], entry('new', 'parked'), []],
];

test.each(cases)('whether a frame may run: %s', (_, others, candidate, expected) => {
  expect(decideFrameAdmission(others, candidate, 2)).toEqual(
    expected === 'park' ? { kind: 'park' } : { kind: 'admit', evict: expected },
  );
});
