import type { AppWindow } from '../../desktop-runtime/contract/windows.ts';
import type { Clock } from '../../foundation/clock.ts';
import { createKeyedTtlPolicy } from '../../foundation/timing/keyedTtl.ts';
import { ABORTED_LOAD } from '../windows/netErrors.ts';
import type { SignalOf } from './signals.ts';

const STUCK_AFTER_MS = 60_000;

/** Finds out whether the first window came up. The first thing that settles it counts. */
export interface BootOutcomeTracker {
  /** Only the first window counts. */
  watch(window: AppWindow): void;
  mainFault(): void;
  /** The app quits before anything was settled. */
  abort(): void;
}

export function createBootOutcomeTracker({
  clock,
  startedAtMs,
  onSettle,
}: {
  clock: Clock;
  /** On the monotonic clock. */
  startedAtMs: number;
  onSettle(event: SignalOf<'boot'>): void;
}): BootOutcomeTracker {
  let isWatching = false;
  let isSettled = false;
  const settle = (outcome: SignalOf<'boot'>['outcome'], cause: SignalOf<'boot'>['cause']) => {
    if (isSettled) return;
    isSettled = true;
    expiry.dispose();
    const durationMs = Math.max(0, Math.round(clock.monotonicNow() - startedAtMs));
    onSettle({ kind: 'boot', outcome, cause, durationMs });
  };
  const expiry = createKeyedTtlPolicy({
    name: 'skev-reliability-boot-stuck',
    ttlMs: STUCK_AFTER_MS,
    clock,
  }).arm('boot', () => settle('stuck', 'none'));

  return {
    watch(window) {
      if (isWatching) return;
      isWatching = true;
      const { page } = window;
      page.onLoaded(() => settle('ready', 'none'));
      page.onLoadFailed(({ isMainFrame, code }) => {
        if (isMainFrame && code !== ABORTED_LOAD) settle('failed', 'load_failed');
      });
      page.onProcessGone((reason) => {
        if (reason !== 'clean-exit') settle('failed', 'window_gone');
      });
      window.on('closed', () => settle('aborted', 'none'));
    },
    mainFault: () => settle('failed', 'main_fault'),
    abort: () => settle('aborted', 'none'),
  };
}
