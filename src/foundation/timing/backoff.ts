import { requireAttemptCount, requireDuration } from './parameters.ts';

export type Jitter = 'none' | 'equal' | 'full';

/** The share of a wait that chance decides. */
export const JITTER_SPREAD: Readonly<Record<Jitter, number>> = { none: 0, equal: 0.5, full: 1 };

/** `replace`: wait exactly this long. `minimum`: wait at least this long. The policy's maximum holds for both. */
export interface DelayHint {
  kind: 'replace' | 'minimum';
  delayMs: number;
}

export interface Backoff {
  initialDelayMs: number;
  maxDelayMs: number;
  backoffFactor: number;
  jitter: Jitter;
}

export interface DelayWindow {
  lowMs: number;
  highMs: number;
}

/** The delays among which chance picks the wait after the given attempt, counted from 1. */
export function backoffDelayWindow(backoff: Backoff, attempt: number, hint?: DelayHint): DelayWindow {
  requireAttemptCount('attempt', attempt);
  if (hint) requireDuration('hint.delayMs', hint.delayMs);
  const { initialDelayMs, maxDelayMs, backoffFactor, jitter } = backoff;
  const spread = JITTER_SPREAD[jitter];
  const capped = (delayMs: number) => Math.min(maxDelayMs, delayMs);

  // An infinite power would turn an initial delay of 0 into no number at all.
  const growth = Math.min(Number.MAX_VALUE, backoffFactor ** (attempt - 1));
  const base = capped(initialDelayMs * growth);
  const low = base * (1 - spread);
  if (!hint) return { lowMs: low, highMs: base };
  switch (hint.kind) {
    case 'replace':
      return { lowMs: capped(hint.delayMs), highMs: capped(hint.delayMs) };
    case 'minimum':
      return {
        lowMs: capped(Math.max(low, hint.delayMs)),
        highMs: capped(Math.max(base, hint.delayMs * (1 + spread))),
      };
    default:
      throw new TypeError(`Unknown delay hint ${JSON.stringify(hint)}`);
  }
}
