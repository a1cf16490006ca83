import type { Clock, Handle } from '../../foundation/clock.ts';
import { isBackendUnreachable } from '../../foundation/errors/backendUnreachable.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';

/** All computers hear at the same moment that the backend is back, and shouldn't all call at once. */
const MOST_WAKE_DELAY_MS = 5_000;

/** Cuts a backoff short when the backend, which was failing, is heard of again. */
export function createEarlyWake(clock: Clock, random = Math.random) {
  let isFailing = false;
  let current: { sleep: AbortController; wake?: Handle } | undefined;
  return {
    noteFailure: (error: unknown) => void (isFailing = isBackendUnreachable(error)),
    noteSilence: () => void (isFailing = true),
    noteAnswered: () => void (isFailing = false),
    arm(): Handle & { signal: AbortSignal } {
      current?.wake?.dispose();
      const armed: typeof current = { sleep: new AbortController() };
      current = armed;
      return {
        signal: armed.sleep.signal,
        dispose() {
          armed.wake?.dispose();
          if (current === armed) current = undefined;
        },
      };
    },
    noteBackendReturn() {
      if (!isFailing || !current || current.wake || current.sleep.signal.aborted) return;
      const { sleep } = current;
      const delayMs = random() * MOST_WAKE_DELAY_MS;
      if (delayMs <= 0) sleep.abort();
      else current.wake = createDelayPolicy({ name: 'early-wake', delayMs, clock }).arm(() => sleep.abort());
    },
  };
}
