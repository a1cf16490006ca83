import { expect, test } from 'vitest';
import { initialPlaneHold, type PlaneHoldInputs, reducePlaneHold } from './planeHold.ts';
import { initialStageHold, reduceStageHold, type StageInputs } from './stageHold.ts';

type Step = [frameKey: string, surface: StageInputs['surface'], expiredHoldId?: number];

test.each<[string, Step[], string]>([
  [
    'holds while the next is awaited',
    [
      ['b', 'awaiting'],
      ['c', 'awaiting'],
    ],
    'holding',
  ],
  [
    'ends when the next is there',
    [
      ['b', 'awaiting'],
      ['b', 'transcript'],
    ],
    'showing',
  ],
  [
    'ends on the way back',
    [
      ['b', 'awaiting'],
      ['a', 'awaiting'],
    ],
    'showing',
  ],
  [
    'ends at its deadline, for good',
    [
      ['b', 'awaiting'],
      ['b', 'awaiting', 1],
      ['b', 'awaiting', 1],
    ],
    'showing',
  ],
  [
    'ignores the deadline of an earlier hold',
    [
      ['b', 'awaiting'],
      ['b', 'transcript'],
      ['c', 'awaiting', 1],
      ['c', 'awaiting', 1],
    ],
    'holding',
  ],
])('the stage %s', (_, steps, kind) => {
  const state = [['a', 'transcript'] as Step, ...steps].reduce(
    (before, [frameKey, surface, expiredHoldId = null]) =>
      reduceStageHold(before, { frameKey, surface, column: 'chat', expiredHoldId }),
    initialStageHold,
  );
  expect(state.kind).toBe(kind);
});

test('a plane waits behind the main chat, then behind a cover, and is covered again when its key changes', () => {
  let state = initialPlaneHold;
  const step = (inputs: Partial<PlaneHoldInputs>) =>
    (state = reducePlaneHold(state, {
      planeKey: 'a',
      plane: null,
      expiredHoldId: null,
      mainChat: 'main',
      ...inputs,
    })).kind;
  expect([
    step({ planeKey: null }),
    step({}),
    step({ expiredHoldId: 1 }),
    step({ plane: { outcome: 'settled', hasRows: true } }),
    step({ planeKey: 'b' }),
  ]).toEqual(['closed', 'holding', 'covering', 'following', 'covering']);
});
