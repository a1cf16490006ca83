import type { Clock } from '../../../foundation/clock.ts';
import { createRetryPolicy, type RetryWait } from '../../../foundation/timing/retry.ts';

export interface BackoffReaderOptions {
  /** Name of the timing policy. */
  name: string;
  clock: Clock;
  random?: () => number;
  facts(): { isStale: boolean; isInFlight: boolean; isStillFailing?: boolean };
  isOnline(): boolean;
  retry(): void;
}

/** Reads a stale value again, at growing intervals. */
export interface BackoffReader {
  /** To be called whenever the facts may have changed. */
  evaluate(): void;
  dispose(): void;
}

type State =
  | { kind: 'idle' }
  | { kind: 'reading'; failures: number }
  | { kind: 'waiting'; failures: number; wait: RetryWait }
  /** Nobody needs the value any more, but the next one who does finds it failing. */
  | { kind: 'resting'; failures: number }
  | { kind: 'paused'; failures: number };

const INITIAL_DELAY_MS = 2_000;
const MAX_DELAY_MS = 60_000;

export function createBackoffReader(options: BackoffReaderOptions): BackoffReader {
  const { name, clock, random, facts, isOnline, retry } = options;
  const policy = createRetryPolicy({
    name,
    mode: 'until-signal',
    initialDelayMs: INITIAL_DELAY_MS,
    maxDelayMs: MAX_DELAY_MS,
    jitter: 'equal',
    clock,
    ...(random && { random }),
  });
  let state: State = { kind: 'idle' };
  let isDisposed = false;

  const enter = (next: State) => {
    if (state.kind === 'waiting') state.wait.dispose();
    state = next;
  };
  const attemptNumber = () => {
    if (state.kind === 'idle') return 1;
    return state.kind === 'reading' ? state.failures + 1 : state.failures;
  };

  const waitThenRead = async (failures: number) => {
    const wait = policy.schedule(failures);
    enter({ kind: 'waiting', failures, wait });
    try {
      await wait.elapsed;
    } catch {
      return;
    }
    if (isDisposed || state.kind !== 'waiting' || state.wait !== wait) return;
    enter({ kind: 'reading', failures });
    const { isStale, isInFlight } = facts();
    if (isStale && !isInFlight && isOnline()) retry();
    evaluate();
  };

  function evaluate() {
    if (isDisposed) return;
    const { isStale, isInFlight, isStillFailing } = facts();
    const failures = attemptNumber();
    if (!isStale)
      enter(isStillFailing && state.kind !== 'idle' ? { kind: 'resting', failures } : { kind: 'idle' });
    else if (isInFlight) {
      if (state.kind !== 'reading')
        enter({ kind: 'reading', failures: state.kind === 'idle' ? 0 : state.failures });
    } else if (!isOnline()) enter({ kind: 'paused', failures });
    else if (state.kind !== 'waiting') void waitThenRead(failures);
  }

  return {
    evaluate,
    dispose() {
      isDisposed = true;
      enter({ kind: 'idle' });
    },
  };
}
