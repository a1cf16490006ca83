import { useEffect, useState } from 'react';
import { realClock as clock } from '../../../foundation/clock.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';

/** Counts down from when it first shows. */
export function useSecondsLeft(seconds: number): number {
  const [left, setLeft] = useState(seconds);
  useEffect(() => {
    const endMs = clock.monotonicNow() + seconds * 1000;
    if (seconds <= 0) return undefined;
    const policy = createPollingPolicy({ name: 'seconds-left', intervalMs: 1000, leading: false, clock });
    const ticking = policy.start(async () => {
      const next = Math.max(0, Math.ceil((endMs - clock.monotonicNow()) / 1000));
      setLeft(next);
      if (next === 0) ticking.dispose();
    });
    return () => ticking.dispose();
  }, [seconds]);
  return left;
}
