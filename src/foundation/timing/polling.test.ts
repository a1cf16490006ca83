import { expect, onTestFinished, test, vi } from 'vitest';
import type { Activity } from './activity.ts';
import { createPollingPolicy, type PollingParameters } from './polling.ts';
import { createRetryPolicy } from './retry.ts';
import { installPolicyStopReporter } from './stopReport.ts';
import { createManualClock } from './testing/manualClock.ts';

/** A window whose attention the test sets. */
function createWindow() {
  const listeners = new Set<(activity: Activity) => void>();
  let activity: Activity = 'focused';
  return {
    read: () => activity,
    subscribe(listener: (activity: Activity) => void) {
      listeners.add(listener);
      return { dispose: () => void listeners.delete(listener) };
    },
    become(next: Activity) {
      activity = next;
      for (const listener of listeners) listener(next);
    },
    listeners,
  };
}

function startPoll(options: Partial<PollingParameters> = {}, tick = vi.fn(async () => {})) {
  const clock = createManualClock();
  const activity = createWindow();
  const report = vi.fn();
  const policy = createPollingPolicy({
    name: 'tamb-update-check',
    intervalMs: 100,
    activity,
    report,
    clock,
    ...options,
  });
  return { clock, activity, report, tick, run: policy.start(tick) };
}

test('the interval runs from the end of one tick to the start of the next', async () => {
  const clock = createManualClock();
  const startedAt: number[] = [];
  const run = createPollingPolicy({ name: 'slow', intervalMs: 100, clock }).start(async () => {
    startedAt.push(clock.monotonicNow());
    await new Promise<void>((resolve) => clock.schedule(30, resolve));
  });
  await clock.advance(300);
  expect(startedAt).toEqual([0, 130, 260]);
  run.dispose();
  await expect(run.stopped).resolves.toEqual({ policyName: 'slow', reason: 'disposed' });
  await clock.advance(1000);
  expect(startedAt).toHaveLength(3);
});

test('ticks pause while the window is hidden, and an overdue one runs as soon as it is shown', async () => {
  const { clock, activity, tick } = startPoll({ unfocusedIntervalMs: 400, hiddenIntervalMs: null });
  await clock.advance(50);
  activity.become('hidden');
  await clock.advance(1000);
  expect(tick).toHaveBeenCalledTimes(1);
  activity.become('focused');
  expect(tick).toHaveBeenCalledTimes(2);

  await clock.advance(90);
  activity.become('unfocused');
  await clock.advance(300);
  expect(tick).toHaveBeenCalledTimes(2);
  await clock.advance(10);
  expect(tick).toHaveBeenCalledTimes(3);
});

test('pokes during a tick cause one more tick, and a poke between ticks runs one at once', async () => {
  const ends: (() => void)[] = [];
  const tick = vi.fn(() => new Promise<void>((resolve) => ends.push(resolve)));
  const { clock, run } = startPoll({}, tick);
  run.poke();
  run.poke();
  expect(tick).toHaveBeenCalledTimes(1);
  ends[0]?.();
  await clock.advance(0);
  expect(tick).toHaveBeenCalledTimes(2);
  ends[1]?.();
  await clock.advance(50);
  expect(tick).toHaveBeenCalledTimes(2);
  run.poke();
  expect(tick).toHaveBeenCalledTimes(3);
  expect(clock.pendingMs()).toEqual([]);
});

test('without retries the first failure ends the run and is reported', async () => {
  const fault = new RangeError('bad answer');
  const { clock, activity, report, run } = startPoll(
    {},
    vi.fn(() => Promise.reject(fault)),
  );
  await expect(run.stopped).resolves.toEqual({
    policyName: 'tamb-update-check',
    reason: 'tick-failed',
    cause: fault,
  });
  expect(report.mock.calls).toEqual([
    [{ policyName: 'tamb-update-check', reason: 'tick-failed', errorClass: 'RangeError' }],
  ]);
  expect([clock.pendingMs(), activity.listeners.size]).toEqual([[], 0]);

  // Without a reporter of its own, the policy uses that of the process.
  const heard = vi.fn();
  installPolicyStopReporter(heard);
  onTestFinished(() => installPolicyStopReporter(null));
  await startPoll(
    { report: undefined },
    vi.fn(() => Promise.reject(fault)),
  ).run.stopped;
  expect(heard.mock.calls).toEqual(report.mock.calls);
});

test('with a retry policy, failed ticks follow its delays until one succeeds', async () => {
  const clock = createManualClock();
  const retry = createRetryPolicy({
    name: 'check-retry',
    initialDelayMs: 10,
    maxDelayMs: 1000,
    mode: 'until-signal',
    clock,
  });
  const startedAt: number[] = [];
  const activity = createWindow();
  createPollingPolicy({
    name: 'check',
    intervalMs: 100,
    hiddenIntervalMs: null,
    activity,
    retry,
    clock,
  }).start(async () => {
    startedAt.push(clock.monotonicNow());
    if ([1, 2, 4].includes(startedAt.length)) throw new Error('offline');
  });
  await clock.advance(130);
  expect(startedAt).toEqual([0, 10, 30, 130]);

  // The window is hidden, so the retry of the fourth tick waits until it is shown.
  activity.become('hidden');
  await clock.advance(500);
  expect(startedAt).toHaveLength(4);
  activity.become('focused');
  expect(startedAt).toEqual([0, 10, 30, 130, 630]);
});

test('a run can begin with a wait, lengthened by jitter, and ends when its signal is aborted', async () => {
  const clock = createManualClock();
  const tick = vi.fn(async () => {});
  const caller = new AbortController();
  const policy = createPollingPolicy({
    name: 'check',
    intervalMs: 100,
    leading: false,
    jitter: 'equal',
    random: () => 0.5,
    clock,
  });
  const run = policy.start(tick, caller.signal);
  expect(clock.pendingMs()).toEqual([125]);
  caller.abort();
  await expect(run.stopped).resolves.toMatchObject({ reason: 'disposed' });
  await expect(policy.start(tick, caller.signal).stopped).resolves.toMatchObject({ reason: 'disposed' });
  expect([tick.mock.calls.length, clock.pendingMs()]).toEqual([0, []]);
});

test.each<[Partial<PollingParameters>, string]>([
  [{ intervalMs: 0 }, 'check: intervalMs must be greater than 0'],
  [{ unfocusedIntervalMs: 99 }, 'check: unfocusedIntervalMs must be at least intervalMs'],
  [{ hiddenIntervalMs: Number.NaN }, 'hiddenIntervalMs must be a finite non-negative number'],
])('%o is refused when the policy is made', (fault, message) => {
  expect(() => createPollingPolicy({ name: 'check', intervalMs: 100, ...fault })).toThrow(message);
});
