import { expect, test } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { type BridgeState, createSettleBurstTracker, planBridgeInvalidations } from './rowInvalidations.ts';

test.each([
  [1000, 8],
  [1001, 9],
])('of nine rejections %d ms apart, %d are bridged', (stepMs, bridged) => {
  let stateByRowId: ReadonlyMap<string, BridgeState> = new Map();
  const invalidated: string[] = [];
  for (let step = 0; step < 9; step++) {
    const rejection = { rowId: 'a', revision: invalidated.length };
    const plan = planBridgeInvalidations({
      stateByRowId,
      rejections: [rejection, rejection],
      liveRevisions: new Map([['a', rejection.revision]]),
      nowMs: step * stepMs,
    });
    stateByRowId = plan.nextStateByRowId;
    invalidated.push(...plan.invalidateRowIds);
  }
  expect(invalidated).toHaveLength(bridged);
});

test('a burst of gestures settles once, after the last', async () => {
  const clock = createManualClock();
  const minted: string[] = [];
  const tracker = createSettleBurstTracker({
    schedule: (run, delayMs) => clock.schedule(delayMs, run),
    now: () => clock.monotonicNow(),
    mint: (rowId, phase) => minted.push(`${rowId} ${phase} ${clock.monotonicNow()}`),
  });
  tracker.notifyGesture('a');
  tracker.notifyGesture('b');
  await clock.advance(200);
  tracker.notifyGesture('a');
  await clock.advance(1000);
  expect(minted).toEqual(['a gesture 0', 'b gesture 0', 'a gesture 200', 'b settled 350', 'a settled 550']);
});
