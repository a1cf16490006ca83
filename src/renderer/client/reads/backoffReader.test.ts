import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createBackoffReader } from './backoffReader.ts';

test('a stale value is read again at growing intervals, not while offline, and no more once it is fresh', async () => {
  const clock = createManualClock();
  const facts = { isStale: true, isInFlight: false };
  let isOnline = true;
  const retry = vi.fn();
  const options = {
    name: 'test',
    clock,
    random: () => 1,
    facts: () => facts,
    isOnline: () => isOnline,
    retry,
  };
  const reader = createBackoffReader(options);
  reader.evaluate();
  reader.evaluate();
  expect(clock.pendingMs()).toEqual([2_000]);
  await clock.advance(2_000);
  expect([retry.mock.calls.length, clock.pendingMs()]).toEqual([1, [4_000]]);

  isOnline = false;
  await clock.advance(4_000);
  expect([retry.mock.calls.length, clock.pendingMs()]).toEqual([1, []]);
  isOnline = true;
  reader.evaluate();
  expect(clock.pendingMs()).toEqual([8_000]);
  facts.isStale = false;
  reader.evaluate();
  expect(clock.pendingMs()).toEqual([]);
});
