import { useEffect, useEffectEvent } from 'react';
import { createPollingPolicy, type PollingPolicy } from '../../../foundation/timing/polling.ts';

const retry = (name: string, intervalMs: number) =>
  createPollingPolicy({ name: `screen-${name}`, intervalMs, leading: false });

export const RETRIES = {
  lostPage: retry('lost-page', 5_000),
  /** A page that hasn't reported may still be loading or be trying again by itself, so it gets more time. */
  mutePage: retry('mute-page', 30_000),
  computer: retry('lost-computer', 10_000),
} as const;

/** Tries again and again until the pace is null, so that a user who waits for a screen needn't press "Retry". */
export function useScreenRetry(pace: PollingPolicy | null, run: () => void): void {
  const tryAgain = useEffectEvent(run);
  useEffect(() => {
    const end = new AbortController();
    pace?.start(async () => tryAgain(), end.signal);
    return () => end.abort();
  }, [pace]);
}
