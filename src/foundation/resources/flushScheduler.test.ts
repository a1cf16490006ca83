import { expect, test } from 'vitest';
import { createFlushScheduler, type FlushScheduler } from './flushScheduler.ts';

const fail = (message: string) => () => {
  throw new Error(message);
};

test('work that joins a flush can make it urgent, never the other way round', () => {
  const flushes = createFlushScheduler();
  const isLateAfter = (joined: 'default' | 'transition') => {
    const work = () => {
      flushes.inFlush(joined, () => {}, undefined);
      return flushes.activeFlush?.transitionOnly;
    };
    return flushes.inFlush('transition', work, undefined);
  };
  expect([isLateAfter('transition'), isLateAfter('default')]).toEqual([true, false]);
});

const failures: [string, (flushes: FlushScheduler, done: (step: string) => () => void) => void, string][] = [
  [
    'the first follow-up failure',
    (flushes, done) => {
      const followUps = [fail('first'), done('a'), fail('second'), done('b')];
      flushes.inFlush('default', () => flushes.activeFlush?.deferred.push(...followUps), undefined);
    },
    'first',
  ],
  [
    'the failure of the batched work itself',
    (flushes, done) =>
      flushes.batch(() => {
        for (const callback of [done('a'), fail('queued'), done('b')]) flushes.defer(callback);
        fail('work')();
      }),
    'work',
  ],
];

test.each(failures)('%s is reported, and everything else still runs', (_, run, message) => {
  const flushes = createFlushScheduler();
  const steps: string[] = [];
  expect(() => run(flushes, (step) => () => steps.push(step))).toThrow(message);
  expect(steps).toEqual(['a', 'b']);
  expect(flushes.activeFlush).toBeNull();
  expect(flushes.defer(() => {})).toBe(false);
});
