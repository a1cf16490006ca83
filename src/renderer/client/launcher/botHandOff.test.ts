import { expect, test } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createBotHandOff } from './botHandOff.ts';

test('a Bot is released once its target has stopped moving, and dropped if it never lands', async () => {
  const clock = createManualClock();
  const { snapshots, begin, noteTarget, land } = createBotHandOff<{ x: number }>(clock);
  begin('fern', { x: 0 });
  for (const x of [1, 2, 2]) {
    noteTarget('fern', { x });
    await clock.advance(120);
  }
  land('another');
  expect(snapshots.get()).toMatchObject({ target: { x: 2 }, isReleased: false });
  await clock.advance(10);
  expect(snapshots.get()?.isReleased).toBe(true);
  await clock.advance(3_999);
  expect(snapshots.get()).not.toBeNull();
  await clock.advance(1);
  expect(snapshots.get()).toBeNull();
});
