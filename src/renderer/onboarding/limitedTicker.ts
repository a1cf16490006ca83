import type { PollingPolicy } from '../../foundation/timing/polling.ts';
import type { PollingRun } from '../../foundation/timing/pollingRun.ts';

export interface TickerOptions {
  initial?: number;
  limit: number;
  isActive: boolean;
  /** If set, the count goes on past the limit, without end. */
  pastLimit?: PollingPolicy | undefined;
}

/** A counter for `useSyncExternalStore`. It counts while somebody follows it. */
export function createLimitedTicker(
  policy: PollingPolicy,
  { initial = 0, limit, isActive, pastLimit }: TickerOptions,
) {
  let count = pastLimit ? initial : Math.min(initial, limit);
  return {
    read: () => count,
    subscribe(listener: () => void): () => void {
      let run: PollingRun | undefined;
      const start = (pace: PollingPolicy | undefined) => {
        // A run begins with a tick at once, which doesn't count.
        let isFirst = true;
        run = pace?.start(async () => {
          if (isFirst) {
            isFirst = false;
            return;
          }
          count++;
          if (count === limit) {
            run?.dispose();
            start(pastLimit);
          }
          listener();
        });
      };
      if (isActive) start(count < limit ? policy : pastLimit);
      return () => run?.dispose();
    },
  };
}
