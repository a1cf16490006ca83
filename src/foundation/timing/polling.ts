import { type Clock, realClock } from '../clock.ts';
import { type ActivitySource, alwaysFocused } from './activity.ts';
import { JITTER_SPREAD, type Jitter } from './backoff.ts';
import { requireDuration, requirePolicyName } from './parameters.ts';
import { type PollingRun, startPollingRun } from './pollingRun.ts';
import type { RetryPolicy } from './retry.ts';
import { type PolicyStopReport, reportPolicyStop } from './stopReport.ts';

export interface PollingParameters {
  name: string;
  /** While the user's window is focused. The other two default to the one before them. */
  intervalMs: number;
  unfocusedIntervalMs?: number;
  /** Null: no ticks while the window is hidden. */
  hiddenIntervalMs?: number | null;
  activity?: ActivitySource;
  /** Random share that lengthens each wait. */
  jitter?: Jitter;
  random?: () => number;
  /** Whether a run begins with a tick, or with a wait. */
  leading?: boolean;
  /** Paces the ticks after failures. Without it the first failure ends the run. */
  retry?: Pick<RetryPolicy, 'schedule'>;
  report?: (report: PolicyStopReport) => void;
  clock?: Clock;
}

export interface PollingPolicy {
  readonly name: string;
  start(tick: () => Promise<unknown>, signal?: AbortSignal): PollingRun;
}

export function createPollingPolicy(parameters: PollingParameters): PollingPolicy {
  const { name, intervalMs, unfocusedIntervalMs = intervalMs, leading = true } = parameters;
  const { hiddenIntervalMs = unfocusedIntervalMs, activity = alwaysFocused } = parameters;
  const { jitter = 'none', random = Math.random, retry, clock = realClock } = parameters;
  const { report = reportPolicyStop } = parameters;
  requirePolicyName(name);
  requireInterval('intervalMs', intervalMs);
  requireInterval('unfocusedIntervalMs', unfocusedIntervalMs);
  if (hiddenIntervalMs !== null) requireInterval('hiddenIntervalMs', hiddenIntervalMs);

  function requireInterval(field: string, valueMs: number) {
    requireDuration(field, valueMs);
    if (valueMs === 0) throw new RangeError(`${name}: ${field} must be greater than 0`);
    if (valueMs < intervalMs) throw new RangeError(`${name}: ${field} must be at least intervalMs`);
  }

  const pace = {
    policyName: name,
    leading,
    activity,
    intervals: { focused: intervalMs, unfocused: unfocusedIntervalMs, hidden: hiddenIntervalMs },
    drawSpread: () => 1 + JITTER_SPREAD[jitter] * random(),
    retry,
    report,
    clock,
  };
  return { name, start: (tick, signal) => startPollingRun(pace, tick, signal) };
}
