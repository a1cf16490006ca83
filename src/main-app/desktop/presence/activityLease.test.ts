import { expect, test } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createActivityLease } from './activityLease.ts';

function open(answer = async () => 60_000) {
  const clock = createManualClock();
  const desktop = { isActive: false };
  const sent: boolean[] = [];
  const lease = createActivityLease({
    isActive: () => desktop.isActive,
    refreshInputs: async () => {},
    send(active) {
      sent.push(active);
      return answer();
    },
    clock,
  });
  return { clock, desktop, sent, lease };
}

test('an active lease is renewed at half its length, and its end is reported once', async () => {
  const { clock, desktop, sent, lease } = open();
  for (const [waitMs, isActive, sentByThen] of [
    [0, false, []],
    [0, true, [true]],
    [29_999, true, [true]],
    [1, true, [true, true]],
    [0, false, [true, true, false]],
    [60_000, false, [true, true, false]],
  ] as const) {
    await clock.advance(waitMs);
    desktop.isActive = isActive;
    await lease.tick();
    expect([sent, lease.routesToDesktop()]).toEqual([sentByThen, isActive]);
  }
  await lease.release();
  expect(sent).toHaveLength(3);
});

test('a lease is renewed also after the clock was put back', async () => {
  const { clock, desktop, sent, lease } = open();
  desktop.isActive = true;
  await lease.tick();
  clock.setNow(clock.now() - 7_200_000);
  await lease.tick();
  expect(sent).toEqual([true, true]);
});

test('this desktop keeps showing notifications until its lease has run out', async () => {
  const { clock, desktop, lease } = open();
  desktop.isActive = true;
  await lease.tick();
  desktop.isActive = false;
  expect(lease.routesToDesktop()).toBe(true);
  await clock.advance(60_000);
  expect(lease.routesToDesktop()).toBe(false);
});

test('a release is sent after a report already under way, and no report follows it', async () => {
  const answer = Promise.withResolvers<number>();
  const { desktop, sent, lease } = open(() => answer.promise);
  desktop.isActive = true;
  void lease.tick();
  await new Promise(setImmediate);
  const released = lease.release();
  expect(sent).toEqual([true]);
  answer.resolve(60_000);
  await released;
  await lease.tick();
  expect(sent).toEqual([true, false]);
});
