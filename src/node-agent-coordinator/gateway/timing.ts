import { type Clock, realClock } from '../../foundation/clock.ts';
import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';
import { createIdleWatchdogPolicy } from '../../foundation/timing/idleWatchdog.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import { createRetryPolicy } from '../../foundation/timing/retry.ts';

export interface GatewayTimingOptions {
  clock?: Clock;
}

/** A gateway that stays away for longer than this isn't just restarting. */
export const RETURN_WATCH_AGE_LIMIT_MS = 10 * 60_000;
export const RETURN_WATCH_INTERVAL_MS = 2_000;

export const CREATE_AGENT_ATTEMPTS = 4;

/** About a minute. */
export const BOX_WAKE_LOOKS = 32;

export type GatewayTiming = ReturnType<typeof createGatewayTiming>;

export function createGatewayTiming(options: GatewayTimingOptions = {}) {
  const { clock = realClock } = options;
  const deadline = (name: string, timeoutMs: number) => createDeadlinePolicy({ name, timeoutMs, clock });
  return {
    clock,
    reconnectBackoff: createRetryPolicy({
      name: 'gateway-sse-reconnect-backoff',
      mode: 'until-signal',
      initialDelayMs: 500,
      maxDelayMs: 30_000,
      backoffFactor: 2,
      clock,
    }),
    gatewayReturnWatch: createPollingPolicy({
      name: 'gateway-return-watch',
      intervalMs: RETURN_WATCH_INTERVAL_MS,
      leading: false,
      clock,
    }),
    healthProbeDeadline: deadline('gateway-return-watch-probe', 5_000),
    connectDeadline: deadline('gateway-sse-connect', 15_000),
    // The gateway gives a sign of life every ten seconds.
    stallWatchdog: createIdleWatchdogPolicy({ name: 'gateway-sse-stall', idleMs: 30_000, clock }),
    networkReturnProbeDeadline: deadline('gateway-network-return-probe', 5_000),
    boxWake: createRetryPolicy({
      name: 'gateway-box-wake',
      maxAttempts: BOX_WAKE_LOOKS,
      initialDelayMs: 250,
      maxDelayMs: 2_000,
      clock,
    }),
    createAgentRetry: createRetryPolicy({
      name: 'gateway-create-agent-retry',
      maxAttempts: CREATE_AGENT_ATTEMPTS,
      initialDelayMs: 500,
      maxDelayMs: 4_000,
      clock,
    }),
  };
}
