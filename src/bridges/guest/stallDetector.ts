import type { VncStall } from '../../contracts/bridges/guestChannels.ts';

export const COUNTERS = ['keys', 'clicks', 'moves', 'drawOps', 'inBytes'] as const;

/** Counts since the beacon was installed. */
export type LivenessCounters = Record<(typeof COUNTERS)[number], number>;

export const countersFrom = (count: (name: keyof LivenessCounters) => number): LivenessCounters => ({
  keys: count('keys'),
  clicks: count('clicks'),
  moves: count('moves'),
  drawOps: count('drawOps'),
  inBytes: count('inBytes'),
});

const WINDOW_MS = 5000;
/** A key or two may well change nothing on a screen. */
const LEAST_INPUTS = 3;

export interface StallDetector {
  reset(): void;
  sample(counters: LivenessCounters, nowMs: number): VncStall | null;
}

interface Run {
  baseline: LivenessCounters;
  startedAt: number;
  recent: (LivenessCounters & { at: number })[];
  hasFired: boolean;
}

/**
 * Notices a connection that looks open while the user's keys and clicks get no answer. Tells of it once, and not again
 * until the desktop has drawn.
 */
export function createStallDetector(): StallDetector {
  let run: Run | null = null;
  return {
    reset: () => void (run = null),
    sample(counters, now) {
      const baseline = run?.baseline;
      const change = countersFrom((name) => counters[name] - (baseline?.[name] ?? 0));
      if (!run || COUNTERS.some((name) => change[name] < 0)) {
        run = { baseline: counters, startedAt: now, recent: [], hasFired: false };
        return null;
      }
      const recent = [...run.recent, { ...change, at: now }].filter(({ at }) => now - at <= WINDOW_MS);
      run = { ...run, baseline: counters, recent, hasFired: run.hasFired && change.drawOps === 0 };
      if (run.hasFired || now - run.startedAt < WINDOW_MS) return null;

      const { drawOps, ...sums } = countersFrom((name) => recent.reduce((sum, one) => sum + one[name], 0));
      const firstInput = recent.find(({ keys, clicks }) => keys + clicks > 0);
      if (!firstInput || sums.keys + sums.clicks < LEAST_INPUTS || drawOps > 0 || sums.inBytes > 0)
        return null;
      run.hasFired = true;
      return { phase: 'post_connect', stallMs: Math.round(now - firstInput.at), ...sums };
    },
  };
}
