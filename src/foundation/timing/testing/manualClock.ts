import { setImmediate } from 'node:timers';
import type { Clock } from '../../clock.ts';
import { requireDuration } from '../parameters.ts';

/** A clock for tests: time moves only when the test says so. */
export interface ManualClock extends Clock {
  /**
   * Moves time on and runs the timers that fall due, in the order of their times. Before each of them, and at
   * the end, promises that are ready settle; so timers that they arm take part too.
   */
  advance(byMs: number): Promise<void>;
  /** Sets the wall clock alone, as a person or a time server does. Timers and intervals don't notice. */
  setNow(wallMs: number): void;
  /** How long each pending timer still waits, soonest first. */
  pendingMs(): number[];
}

interface Timer {
  dueAt: number;
  run: () => void;
}

export function createManualClock({ now: startedAt = 1_700_000_000_000 } = {}): ManualClock {
  let elapsed = 0;
  let wallStart = startedAt;
  const timers = new Set<Timer>();
  const inOrder = () => [...timers].sort((a, b) => a.dueAt - b.dueAt);

  return {
    now: () => wallStart + elapsed,
    monotonicNow: () => elapsed,
    schedule(delayMs, run) {
      requireDuration('delayMs', delayMs);
      const timer = { dueAt: elapsed + delayMs, run };
      timers.add(timer);
      return { dispose: () => void timers.delete(timer) };
    },
    async advance(byMs) {
      const until = elapsed + byMs;
      for (;;) {
        await promisesSettled();
        const next = inOrder()[0];
        if (!next || next.dueAt > until) break;
        timers.delete(next);
        elapsed = next.dueAt;
        next.run();
      }
      elapsed = until;
    },
    setNow(wallMs) {
      wallStart = wallMs - elapsed;
    },
    pendingMs: () => inOrder().map((timer) => timer.dueAt - elapsed),
  };
}

/** Node empties its queue of promise reactions before it turns to the next task. */
const promisesSettled = () => new Promise<void>((resolve) => setImmediate(resolve));
