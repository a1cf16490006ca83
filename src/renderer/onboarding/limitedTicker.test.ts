import { expect, test } from 'vitest';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { createLimitedTicker } from './limitedTicker.ts';

test('a ticker counts while it has subscribers, and more slowly once past its limit', async () => {
  const clock = createManualClock();
  const every = (name: string, intervalMs: number) => createPollingPolicy({ name, intervalMs, clock });
  const ticker = createLimitedTicker(every('fast', 10), {
    initial: -1,
    limit: 1,
    isActive: true,
    pastLimit: every('slow', 100),
  });
  const stop = ticker.subscribe(() => {});
  await clock.advance(20);
  expect(ticker.read()).toBe(1);
  await clock.advance(99);
  expect(ticker.read()).toBe(1);
  await clock.advance(1);
  expect(ticker.read()).toBe(2);
  stop();
  await clock.advance(500);
  expect(ticker.read()).toBe(2);
});
