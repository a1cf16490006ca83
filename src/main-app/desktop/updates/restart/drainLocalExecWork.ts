import { type Clock, elapsedMs, type Handle } from '../../../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../../../foundation/errors/edgeFailures.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';

const POLL_MS = 250;

/** `busy`: the time is up, and work goes on. */
export type DrainEnd = 'idle' | 'busy' | 'abandoned';

export interface Drain extends Handle {
  readonly ended: Promise<DrainEnd>;
}

/** Waits for the work that a restart would cut off. Without any time it looks once. */
export function drainLocalExecWork(options: {
  readInflightCount(): Promise<number>;
  budgetMs: number;
  isWanted(): boolean;
  clock: Clock;
}): Drain {
  const { readInflightCount, budgetMs, isWanted, clock } = options;
  const { promise: ended, resolve } = Promise.withResolvers<DrainEnd>();
  const startedAt = clock.monotonicNow();
  let isSettled = false;
  let timer: Handle | undefined;

  const settle = (end: DrainEnd) => {
    isSettled = true;
    timer?.dispose();
    resolve(end);
  };
  const look = async () => {
    const count = await Promise.try(readInflightCount).catch((error: unknown) => {
      reportDesktopEdgeFailure('update', 'daemon-discovery', error);
      return 0;
    });
    if (isSettled) return;
    if (!isWanted()) return settle('abandoned');
    if (count === 0) return settle('idle');
    const remainingMs = budgetMs - elapsedMs(startedAt, clock.monotonicNow());
    if (remainingMs <= 0) return settle('busy');
    const delayMs = Math.min(POLL_MS, remainingMs);
    timer = createDelayPolicy({ name: 'tamb-update-drain', delayMs, clock }).arm(() => void look());
  };
  void look();
  return { ended, dispose: () => settle('abandoned') };
}
