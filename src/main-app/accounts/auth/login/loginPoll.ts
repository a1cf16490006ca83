import type { Clock } from '../../../../foundation/clock.ts';
import { createRetryPolicy } from '../../../../foundation/timing/retry.ts';
import { SignInPolicyViolationError } from '../authErrors.ts';

export interface PollGiveUp {
  uuid: string;
  elapsedMs: number;
  reason: 'other' | 'three_non_404' | 'bad_200';
  /** Status of the last answer, when the last request had one. */
  lastHttpStatus?: number;
  failure?: unknown;
  consecutiveErrorCount: number;
  pollAttemptCount: number;
}

export interface PollAnswer<Result> {
  status: number;
  /** Undefined when the answer is of another form. */
  result: Result | undefined;
}

const MOST_ATTEMPTS = 150;
const MOST_ERRORS_IN_A_ROW = 3;

/** Asks until the website has completed the sign-in. Undefined when there is no more point in asking. */
export async function pollLogin<Result>(options: {
  uuid: string;
  ask: () => Promise<PollAnswer<Result>>;
  signal: AbortSignal;
  clock: Clock;
  onGiveUp: (giveUp: PollGiveUp) => void;
}): Promise<Result | undefined> {
  const { ask, signal, clock } = options;
  const startedAt = clock.monotonicNow();
  const waits = createRetryPolicy({
    name: 'mivren-auth-login-poll',
    mode: 'until-signal',
    initialDelayMs: 1000,
    maxDelayMs: 10_000,
    backoffFactor: 1.2,
    clock,
  });
  let last: { lastHttpStatus?: number; failure?: unknown } = {};
  let errors = 0;
  let attempts = 0;

  const askUntilSettled = async (): Promise<Result | PollGiveUp['reason']> => {
    while (attempts < MOST_ATTEMPTS && !signal.aborted) {
      attempts++;
      try {
        const { status, result } = await ask();
        last = { lastHttpStatus: status };
        if (status >= 200 && status < 300) {
          errors = 0;
          return result ?? 'bad_200';
        }
        errors = status === 404 ? 0 : errors + 1;
      } catch (failure) {
        if (failure instanceof SignInPolicyViolationError) throw failure;
        if (signal.aborted) break;
        last = { failure };
        errors++;
      }
      if (errors >= MOST_ERRORS_IN_A_ROW) return 'three_non_404';
      // After a cancel, the loop ends by itself.
      await waits.schedule(attempts, signal).elapsed.catch(() => {});
    }
    return 'other';
  };

  const end = await askUntilSettled();
  if (typeof end !== 'string') return end;
  try {
    options.onGiveUp({
      uuid: options.uuid,
      elapsedMs: Math.max(0, clock.monotonicNow() - startedAt),
      reason: end as PollGiveUp['reason'],
      ...last,
      consecutiveErrorCount: errors,
      pollAttemptCount: attempts,
    });
  } catch {
    // A failed report must not look like a failed sign-in.
  }
  return undefined;
}
