import type { Clock } from '../../foundation/clock.ts';

/** Finds out what kept the host busy when something in it ran late. */
export interface OverlapMeter {
  run<T>(label: string, operation: () => T): T;
  /** From this moment on, whatever runs is in the way. */
  arm(dueAt: number): void;
  /** What ran longest past that moment, if it explains at least half of the delay. */
  take(delayMs: number): string | null;
}

export function createOverlapMeter({ monotonicNow }: Pick<Clock, 'monotonicNow'>): OverlapMeter {
  let armed: { dueAt: number; longestMs: number; label: string | null } | null = null;
  return {
    run(label, operation) {
      if (!armed) return operation();
      const startedAt = monotonicNow();
      try {
        return operation();
      } finally {
        const overlapMs = monotonicNow() - Math.max(startedAt, armed?.dueAt ?? Infinity);
        if (armed && overlapMs > armed.longestMs) Object.assign(armed, { longestMs: overlapMs, label });
      }
    },
    arm(dueAt) {
      armed = { dueAt, longestMs: 0, label: null };
    },
    take(delayMs) {
      const measured = armed;
      armed = null;
      return measured && delayMs > 0 && measured.longestMs >= delayMs / 2 ? measured.label : null;
    },
  };
}
