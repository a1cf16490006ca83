import { type Clock, type Handle, realClock } from '../clock.ts';
import { abortFailure, onAbort, raceWithAbort } from './abort.ts';
import { backoffDelayWindow, type DelayHint, type Jitter } from './backoff.ts';
import { requireAttemptCount, requireDuration, requirePolicyName } from './parameters.ts';

export class RetryExhaustedError extends Error {
  readonly code = 'retry_exhausted';
  readonly policyName: string;
  readonly attempts: number;

  constructor(policyName: string, attempts: number, cause: unknown) {
    super(`Retry exhausted for ${policyName} after ${attempts} attempts`, { cause });
    this.name = 'RetryExhaustedError';
    this.policyName = policyName;
    this.attempts = attempts;
  }
}

interface CommonParameters {
  name: string;
  initialDelayMs: number;
  maxDelayMs: number;
  backoffFactor?: number;
  jitter?: Jitter;
  /** A source of uniform numbers from 0 up to, but not including, 1. */
  random?: () => number;
  shouldRetry?(failure: unknown, attempt: number): boolean;
  delayHintFrom?(failure: unknown, attempt: number): DelayHint | undefined;
  keepEventLoopAliveDuringWaits?: boolean;
  clock?: Clock;
}

/** Retries end with a number of attempts, or only with the caller's signal. */
export type RetryParameters = CommonParameters &
  ({ maxAttempts: number; mode?: undefined } | { mode: 'until-signal'; maxAttempts?: undefined });

export interface RetryWait extends Handle {
  readonly delayMs: number;
  /** Fails when the wait is cancelled or disposed before its delay has passed. */
  readonly elapsed: Promise<void>;
}

export interface RetryPolicy {
  readonly name: string;
  /** The wait that follows the given attempt, counted from 1. */
  schedule(attempt: number, signal?: AbortSignal, hint?: DelayHint): RetryWait;
  runWithRetry<T>(
    operation: (attempt: number, signal: AbortSignal) => T | PromiseLike<T>,
    signal?: AbortSignal,
  ): Promise<T>;
}

export function createRetryPolicy(parameters: RetryParameters): RetryPolicy {
  const { name, initialDelayMs, maxDelayMs, maxAttempts, mode, delayHintFrom } = parameters;
  const { backoffFactor = 2, jitter = 'none', shouldRetry = () => true } = parameters;
  const { random = Math.random, clock = realClock } = parameters;
  const keepEventLoopAlive = parameters.keepEventLoopAliveDuringWaits;
  requirePolicyName(name);
  requireDuration('initialDelayMs', initialDelayMs);
  requireDuration('maxDelayMs', maxDelayMs);
  if (mode !== 'until-signal') requireAttemptCount('maxAttempts', maxAttempts);
  if (maxDelayMs < initialDelayMs)
    throw new RangeError(`${name}: maxDelayMs must be at least initialDelayMs`);
  if (!Number.isFinite(backoffFactor) || backoffFactor < 1)
    throw new RangeError(`${name}: backoffFactor must be a finite number at least 1`);
  const backoff = { initialDelayMs, maxDelayMs, backoffFactor, jitter };

  const schedule: RetryPolicy['schedule'] = (attempt, signal, hint) => {
    const { lowMs, highMs } = backoffDelayWindow(backoff, attempt, hint);
    const delayMs = highMs > lowMs ? lowMs + random() * (highMs - lowMs) : lowMs;
    const { promise: elapsed, resolve, reject } = Promise.withResolvers<void>();
    // A wait that was given up may fail unheard.
    elapsed.catch(() => {});
    const timer = signal?.aborted ? undefined : clock.schedule(delayMs, end, { keepEventLoopAlive });
    const cancellation = onAbort(signal, () => cancel(abortFailure(name, signal)));

    function end() {
      cancellation.dispose();
      resolve();
    }
    function cancel(failure: unknown) {
      timer?.dispose();
      reject(failure);
    }
    return {
      delayMs,
      elapsed,
      dispose() {
        cancellation.dispose();
        cancel(abortFailure(name));
      },
    };
  };

  return {
    name,
    schedule,
    async runWithRetry(operation, callerSignal) {
      if (mode === 'until-signal' && !callerSignal)
        throw new TypeError(`${name}: runWithRetry needs the signal that ends an until-signal policy`);
      const signal = callerSignal ?? new AbortController().signal;
      for (let attempt = 1; ; attempt++) {
        if (signal.aborted) throw abortFailure(name, signal);
        try {
          return await raceWithAbort(name, signal, () => operation(attempt, signal));
        } catch (failure) {
          if (signal.aborted) throw abortFailure(name, signal);
          if (!shouldRetry(failure, attempt)) throw failure;
          if (maxAttempts !== undefined && attempt >= maxAttempts)
            throw new RetryExhaustedError(name, attempt, failure);
          await schedule(attempt, signal, delayHintFrom?.(failure, attempt)).elapsed;
        }
      }
    },
  };
}
