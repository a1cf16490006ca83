import type { Clock } from '../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';

/** Ends a wait for the buyer. */
export type Wake = 'return' | 'check' | 'time';

/** Waits for a buyer who confirms something elsewhere. */
export function createWakes(clock: Clock) {
  const waiting = new Set<(by: Wake) => void>();
  return {
    wake(by: Wake): void {
      for (const end of [...waiting]) end(by);
    },
    /** Fails once the signal ends. */
    async next(signal: AbortSignal, longestMs?: number): Promise<Wake> {
      const { promise, resolve } = Promise.withResolvers<Wake>();
      const timer =
        longestMs === undefined
          ? undefined
          : createDelayPolicy({ name: 'checkout-wake', delayMs: longestMs, clock }).arm(() =>
              resolve('time'),
            );
      const end = () => resolve('time');
      waiting.add(resolve);
      signal.addEventListener('abort', end);
      const by = await promise;
      timer?.dispose();
      waiting.delete(resolve);
      signal.removeEventListener('abort', end);
      signal.throwIfAborted();
      return by;
    },
  };
}
