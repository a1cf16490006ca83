import { RENDERER_ALIVE_CHANNEL } from '../../../contracts/bridges/pageChannels.ts';
import type { Channels } from '../../../desktop-runtime/contract/channels.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { createRetryPolicy, type RetryWait } from '../../../foundation/timing/retry.ts';
import { createTaskBoundaryPolicy } from '../../../foundation/timing/taskBoundary.ts';

const CRASH_WINDOW_MS = 60_000;
const RELOAD_LIMIT = 3;
/** After these, a page that still doesn't run is past help. */
const MOST_LOADS = 4;

export interface RendererRecoveryOptions {
  isQuitting(): boolean;
  reload(): void;
  channels: Pick<Channels, 'onNote'>;
  clock: Clock;
  askToReloadOrQuit(): Promise<'reload' | 'quit'>;
  quit(): void;
  reportAskFailure(error: unknown): void;
  reportCrashLoop(signal: { kind: 'crash_loop'; reloads: number }): void;
  reportLostLoad(): void;
}

/** Brings a page back whose process has died. One that keeps dying is the user's to decide about. */
export function attachRendererRecovery(window: AppWindow, options: RendererRecoveryOptions): void {
  const { isQuitting, reload, channels, clock, askToReloadOrQuit, quit } = options;
  const { reportAskFailure, reportCrashLoop, reportLostLoad } = options;
  const { page } = window;
  const boundary = createTaskBoundaryPolicy({ name: 'tamb-renderer-recovery', clock });
  // A slow computer gets twice the time at each further attempt.
  const patience = createRetryPolicy({
    name: 'tamb-renderer-return',
    initialDelayMs: 10_000,
    maxDelayMs: 40_000,
    maxAttempts: MOST_LOADS,
    clock,
  });
  let crashes: number[] = [];
  let isAsking = false;
  let wait: RetryWait | null = null;

  const isOver = () => isQuitting() || page.isGone;
  /** A request that gets lost meanwhile leaves the page empty for good, and no event tells of that. */
  const load = (attempt: number) => {
    if (isOver()) return;
    if (attempt > 1) reportLostLoad();
    reload();
    wait?.dispose();
    if (attempt === MOST_LOADS) return;
    wait = patience.schedule(attempt);
    wait.elapsed.then(
      () => load(attempt + 1),
      () => {},
    );
  };
  const reloadSoon = () => boundary.arm(() => load(1));
  const ask = async () => {
    try {
      if (isOver()) return;
      if ((await askToReloadOrQuit()) === 'quit') quit();
      else reloadSoon();
    } catch (error) {
      reportAskFailure(error);
    } finally {
      isAsking = false;
    }
  };
  const noteCrash = () => {
    wait?.dispose();
    if (isAsking || isOver()) return;
    const now = clock.monotonicNow();
    crashes = crashes.filter((at) => now - at < CRASH_WINDOW_MS);
    if (crashes.length < RELOAD_LIMIT) {
      crashes.push(now);
      reloadSoon();
      return;
    }
    isAsking = true;
    reportCrashLoop({ kind: 'crash_loop', reloads: crashes.length });
    boundary.arm(() => void ask());
  };

  const stopHearing = channels.onNote(RENDERER_ALIVE_CHANNEL, (from) => {
    if (from.page === page) wait?.dispose();
  });
  window.on('closed', () => {
    stopHearing();
    wait?.dispose();
  });
  page.onProcessGone((reason) => {
    if (reason !== 'clean-exit') noteCrash();
  });
  if (page.hasCrashed) noteCrash();
}
