import { expect, test } from 'vitest';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createDropWatch } from './dropWatch.ts';

test('a broken line has a moment to come back, each time anew', async () => {
  const clock = createManualClock();
  const isLive = createCell(false);
  const { hasJustDropped } = createDropWatch(isLive, clock);
  expect(hasJustDropped.get()).toBe(false);
  isLive.set(true);
  isLive.set(false);
  await clock.advance(2000);
  isLive.set(true);
  isLive.set(false);
  await clock.advance(2000);
  expect(hasJustDropped.get()).toBe(true);
  await clock.advance(1000);
  expect(hasJustDropped.get()).toBe(false);
});
