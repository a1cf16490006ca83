import type { Clock } from '../../../foundation/clock.ts';
import { backoffDelayWindow } from '../../../foundation/timing/backoff.ts';
import { getConnectRetryAfterMs, isRateLimitConnectError } from '../../accounts/backend/connectErrors.ts';

export type ShipResult = { delivered: true } | { delivered: false; error: unknown };

/**
 * Says when the next batch may go. Failures and rate limits are counted separately, and each resets the other's streak.
 */
export interface ShipSchedule {
  /** An urgent batch needn't wait for its turn, but never goes while the service is in trouble. */
  isDue(how?: { isUrgent: boolean }): boolean;
  /** Makes a batch due at the next check. */
  shipNext(): void;
  record(result: ShipResult): void;
}

export const SHIP_EVERY_MS = 30_000;
const BACKOFF = {
  initialDelayMs: SHIP_EVERY_MS,
  maxDelayMs: 15 * 60_000,
  backoffFactor: 2,
  // Many clients lose a service at the same moment, and mustn't all come back at once.
  jitter: 'equal',
} as const;

export function createShipSchedule({
  clock,
  random = Math.random,
}: {
  clock: Clock;
  random?: () => number;
}): ShipSchedule {
  let nextShipAtMs = 0;
  let failureStreak = 0;
  let rateLimitStreak = 0;
  const isBackingOff = () => failureStreak > 0 || rateLimitStreak > 0;
  const delayAfter = (streak: number) => {
    const { lowMs, highMs } = backoffDelayWindow(BACKOFF, streak);
    return lowMs + random() * (highMs - lowMs);
  };

  return {
    isDue: ({ isUrgent } = { isUrgent: false }) =>
      clock.monotonicNow() >= nextShipAtMs || (isUrgent && !isBackingOff()),
    shipNext() {
      if (!isBackingOff()) nextShipAtMs = 0;
    },
    record(result) {
      const isRateLimited = !result.delivered && isRateLimitConnectError(result.error);
      rateLimitStreak = isRateLimited ? rateLimitStreak + 1 : 0;
      failureStreak = result.delivered || isRateLimited ? 0 : failureStreak + 1;
      const ownDelayMs = result.delivered ? SHIP_EVERY_MS : delayAfter(failureStreak || rateLimitStreak);
      const askedMs = isRateLimited ? (getConnectRetryAfterMs(result.error, clock.now()) ?? 0) : 0;
      nextShipAtMs = clock.monotonicNow() + Math.max(ownDelayMs, askedMs);
    },
  };
}
