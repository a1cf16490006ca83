import { expect, test } from 'vitest';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { createTraceWindow } from './traceWindow.ts';

test('nobody waits for a trace: an old root serves until the new one is there', async () => {
  const clock = createManualClock();
  const pulls: PromiseWithResolvers<{ traceparent: string; lifetimeMs: number }>[] = [];
  const root = createTraceWindow({
    clock,
    resolveRoot() {
      pulls.push(Promise.withResolvers());
      return pulls.at(-1)!.promise;
    },
  });
  const answerWith = async (traceparent: string) => {
    pulls.at(-1)?.resolve({ traceparent, lifetimeMs: 1_000 });
    await clock.advance(0);
  };
  expect([root(), root(), pulls.length]).toEqual([undefined, undefined, 1]);
  await answerWith('first');
  expect([root(), pulls.length]).toEqual(['first', 1]);
  await clock.advance(1_000);
  expect([root(), root(), pulls.length]).toEqual(['first', 'first', 2]);
  await answerWith('second');
  expect(root()).toBe('second');
});
