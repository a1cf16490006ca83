import type { Clock } from '../../foundation/clock.ts';
import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import { createIdleWatchdogPolicy } from '../../foundation/timing/idleWatchdog.ts';
import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import { createRetryPolicy } from '../../foundation/timing/retry.ts';
import { isCredentialRefusal } from './backendLine.ts';

/** How long sending this many bytes may take. A line that carries less than 20 kB in a second counts as broken. */
export const longestSendMs = (bytes: number): number => bytes / 20;

export const SUBMIT_ATTEMPTS = 4;
export const KEEP_ALIVE_MS = 10_000;
/** How long a request's final answer is kept while submits fail. */
export const ANSWER_BUDGET_MS = 10 * MINUTE_MS;
export const FILE_BUDGET_MS = 2 * MINUTE_MS;

export function createProviderTiming(clock: Clock) {
  const named = (name: string) => ({ name: `user-computer-${name}`, clock });
  const deadline = (name: string, timeoutMs: number) => createDeadlinePolicy({ ...named(name), timeoutMs });
  const backoff = (name: string, initialDelayMs: number, maxDelayMs: number) =>
    createRetryPolicy({ ...named(name), initialDelayMs, maxDelayMs, jitter: 'equal', mode: 'until-signal' });
  return {
    clock,
    channelRetry: backoff('channel', 5_000, 5_000),
    reconnect: backoff('reconnect', 1_000, 30_000),
    silentRenewal: backoff('silent-renewal', 1_000, 60_000),
    pollRetry: backoff('poll', 250, 10_000),
    closingRetry: backoff('closing', 1_000, 30_000),
    submitRetry: createRetryPolicy({
      ...named('submit'),
      initialDelayMs: 250,
      maxDelayMs: 2_000,
      maxAttempts: SUBMIT_ATTEMPTS,
      shouldRetry: (failure) => !isCredentialRefusal(failure),
    }),
    networkCooldown: createDelayPolicy({ ...named('network-cooldown'), delayMs: 5_000 }),
    silence: createIdleWatchdogPolicy({ ...named('silence'), idleMs: 45_000 }),
    pollSilence: createIdleWatchdogPolicy({ ...named('poll-silence'), idleMs: 30_000 }),
    keepAlive: createPollingPolicy({ ...named('keep-alive'), intervalMs: KEEP_ALIVE_MS / 2, leading: false }),
    data: (bytes: number) => deadline('data', 30_000 + longestSendMs(bytes)),
    control: deadline('control', 5_000),
    withdraw: deadline('withdraw', 3_000),
  };
}
export type ProviderTiming = ReturnType<typeof createProviderTiming>;
