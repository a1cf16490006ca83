import { expect, test } from 'vitest';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createDropWatch } from './dropWatch.ts';

test('a broken line has a moment to come back, each time anew', async () => {
  const clock = createManualClock();
  const connection = createCell({ isStreamLive: false, isServerFeedLive: false });
  const { hasJustDropped } = createDropWatch(connection, clock);
  const set = (isStreamLive: boolean) => connection.set({ isStreamLive, isServerFeedLive: false });
  expect(hasJustDropped.get()).toBe(false);
  set(true);
  set(false);
  await clock.advance(2000);
  set(true);
  set(false);
  await clock.advance(2000);
  expect(hasJustDropped.get()).toBe(true);
  await clock.advance(1000);
  expect(hasJustDropped.get()).toBe(false);
});
