import { type Clock, realClock } from '../../foundation/clock.ts';
import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import { createIdleWatchdogPolicy } from '../../foundation/timing/idleWatchdog.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import { createRetryPolicy } from '../../foundation/timing/retry.ts';

/** How many transcripts are followed at a time. One stream has a cursor for each. */
export const RETAINED_STATES = 50;
export const IDLE_STATE_AGE_MS = 30 * 60_000;

/** After this many failures in a row, the gateway answers for the Bots in the box again. */
export const FAILURES_TO_FALL_BACK = 5;
/** A stream that has lasted this long was a success, however it ends. */
export const HEALTHY_AFTER_MS = 30_000;
/** A wait of this length is worth asking the backend whether it is back. */
export const LONG_WAIT_MS = 5_000;
/** Several chats that are opened together share the next stream. */
export const YOUNGEST_REPLACED_STREAM_MS = 1_000;

export type TailTiming = ReturnType<typeof createTailTiming>;

export function createTailTiming(clock: Clock = realClock) {
  const retry = (name: string, initialDelayMs: number, maxDelayMs = initialDelayMs) =>
    createRetryPolicy({ name, mode: 'until-signal', initialDelayMs, maxDelayMs, jitter: 'equal', clock });
  return {
    clock,
    listDeadline: createDeadlinePolicy({ name: 'server-tail-list', timeoutMs: 20_000, clock }),
    stallWatchdog: createIdleWatchdogPolicy({ name: 'server-tail-stall', idleMs: 45_000, clock }),
    failureBackoff: retry('server-tail-failure-backoff', 1_000, 60_000),
    quickRetry: retry('server-tail-quick-retry', 200),
    cleanEnd: retry('server-tail-clean-end', 400),
    bodyRetry: retry('server-tail-body-retry', 1_000, 60_000),
    gateRecheck: createPollingPolicy({
      name: 'server-tail-gate-recheck',
      intervalMs: 60_000,
      leading: false,
      clock,
    }),
    backendWatch: createPollingPolicy({
      name: 'server-tail-backend-watch',
      intervalMs: 3_000,
      leading: false,
      clock,
    }),
    recovery: createDelayPolicy({ name: 'server-tail-recovery', delayMs: 5 * 60_000, clock }),
    // Longer than the gap between a stream that ends as planned and the next one.
    disconnectNotice: createDelayPolicy({ name: 'server-tail-disconnect-notice', delayMs: 2_000, clock }),
  };
}
