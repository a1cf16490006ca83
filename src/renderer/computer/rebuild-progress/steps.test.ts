import { expect, test } from 'vitest';
import { type LifecycleFacts, lifecycleStepsOf } from './steps.ts';

test.each<[string, Partial<LifecycleFacts>, number, number]>([
  ['a download fills its step', { stage: 'downloading', pullPercent: 50 }, 2, 2.5 / 7],
  [
    'a migration that is ahead',
    { stage: 'downloading', pullPercent: 50, migrationStatus: 'moving' },
    3,
    3 / 7,
  ],
  ['a backup while the line is down', { stage: 'tearingDown', migrationStatus: 'backing-up' }, 1, 1 / 7],
  ['a clean-up before the new box', { kind: 'reset', migrationStatus: 'cleaning-up' }, 1, 1 / 6],
  [
    'a clean-up after the new box',
    { kind: 'reset', migrationStatus: 'cleaning-up', migrationPhases: ['creating'] },
    4,
    4 / 6,
  ],
  [
    'a finished migration leaves it to the stage',
    { kind: 'recover', stage: 'finishing', migrationStatus: 'done' },
    3,
    3 / 4,
  ],
])('the progress of a rebuild: %s', (_, facts, activeIndex, progress) => {
  const rest = { migrationStatus: null, migrationPhases: [], pullPercent: null };
  expect(lifecycleStepsOf(String, { kind: 'update', stage: 'preparing', ...rest, ...facts })).toMatchObject({
    activeIndex,
    progress,
  });
});
