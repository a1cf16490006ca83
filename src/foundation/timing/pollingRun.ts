import { type Clock, elapsedMs, type Handle } from '../clock.ts';
import { onAbort } from './abort.ts';
import type { Activity, ActivitySource } from './activity.ts';
import type { RetryPolicy, RetryWait } from './retry.ts';
import { type PolicyStopReport, policyStopReport } from './stopReport.ts';

export type PollingStop =
  { policyName: string; reason: 'disposed' } | { policyName: string; reason: 'tick-failed'; cause: unknown };

export interface PollingRun extends Handle {
  readonly stopped: Promise<PollingStop>;
  /** Asks for a tick now; during a tick, for one more right after it. */
  poke(): void;
}

export interface PollingPace {
  policyName: string;
  leading: boolean;
  activity: ActivitySource;
  /** Null pauses the run. */
  intervals: Readonly<Record<Activity, number | null>>;
  drawSpread(): number;
  retry?: Pick<RetryPolicy, 'schedule'>;
  report?: (report: PolicyStopReport) => void;
  clock: Clock;
}

type RunState =
  | { kind: 'ticking'; isFollowedUp: boolean }
  /** Measured from its anchor, so that a change of interval counts the time already waited. */
  | { kind: 'cadence'; anchor: number; spread: number; timer?: Handle }
  | { kind: 'retry'; wait: RetryWait }
  /** A retry that waits for the window to be seen again. */
  | { kind: 'retry-due' }
  | { kind: 'stopped' };

export function startPollingRun(
  pace: PollingPace,
  tick: () => Promise<unknown>,
  signal?: AbortSignal,
): PollingRun {
  const { policyName, activity, intervals, retry, clock } = pace;
  const newCadence = () => ({
    kind: 'cadence' as const,
    anchor: clock.monotonicNow(),
    spread: pace.drawSpread(),
  });
  const first = newCadence();
  let state: RunState = first;
  let failures = 0;
  const stopped = Promise.withResolvers<PollingStop>();
  const subscriptions: Handle[] = [];
  const intervalMs = () => intervals[activity.read()];

  function cancelWait() {
    if (state.kind === 'cadence') state.timer?.dispose();
    if (state.kind === 'retry') state.wait.dispose();
  }

  function runTick() {
    cancelWait();
    const ticking: RunState = { kind: 'ticking', isFollowedUp: false };
    state = ticking;
    Promise.try(tick).then(
      () => {
        if (state !== ticking) return;
        failures = 0;
        if (ticking.isFollowedUp) runTick();
        else waitForCadence(newCadence());
      },
      (cause: unknown) => {
        if (state !== ticking) return;
        failures += 1;
        if (retry) waitForRetry(retry);
        else stop({ policyName, reason: 'tick-failed', cause });
      },
    );
  }

  function waitForCadence({ anchor, spread }: { anchor: number; spread: number }) {
    cancelWait();
    state = { kind: 'cadence', anchor, spread };
    const interval = intervalMs();
    if (interval === null) return;
    const delayMs = interval * spread - elapsedMs(anchor, clock.monotonicNow());
    if (delayMs > 0) state.timer = clock.schedule(delayMs, runTick);
    else runTick();
  }

  function waitForRetry(policy: Pick<RetryPolicy, 'schedule'>) {
    if (intervalMs() === null) {
      state = { kind: 'retry-due' };
      return;
    }
    const waiting: RunState = { kind: 'retry', wait: policy.schedule(failures) };
    state = waiting;
    const tickWhenDue = () => {
      if (state === waiting) retryUnlessPaused();
    };
    // A wait fails only when it is given up, and then nothing is due.
    waiting.wait.elapsed.then(tickWhenDue, () => {});
  }

  function retryUnlessPaused() {
    if (intervalMs() !== null) return runTick();
    cancelWait();
    state = { kind: 'retry-due' };
  }

  function onActivity() {
    if (state.kind === 'cadence') waitForCadence(state);
    else if (state.kind === 'retry-due' || (state.kind === 'retry' && intervalMs() === null))
      retryUnlessPaused();
  }

  function stop(record: PollingStop) {
    if (state.kind === 'stopped') return;
    cancelWait();
    state = { kind: 'stopped' };
    for (const subscription of subscriptions) subscription.dispose();
    stopped.resolve(record);
    if (record.reason === 'tick-failed') pace.report?.(policyStopReport(record));
  }
  const dispose = () => stop({ policyName, reason: 'disposed' });

  if (signal?.aborted) dispose();
  else {
    subscriptions.push(onAbort(signal, dispose), activity.subscribe(onActivity));
    if (pace.leading) runTick();
    else waitForCadence(first);
  }

  return {
    stopped: stopped.promise,
    dispose,
    poke() {
      if (state.kind === 'ticking') state.isFollowedUp = true;
      else if (state.kind !== 'stopped') runTick();
    },
  };
}
