import type { Page } from '../../../desktop-runtime/contract/pages.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { createTaskBoundaryPolicy } from '../../../foundation/timing/taskBoundary.ts';

const CRASH_WINDOW_MS = 60_000;
const RELOAD_LIMIT = 3;

export interface RendererRecoveryOptions {
  isQuitting(): boolean;
  reload(): void;
  clock: Clock;
  askToReloadOrQuit(): Promise<'reload' | 'quit'>;
  quit(): void;
  reportAskFailure(error: unknown): void;
  reportCrashLoop(signal: { kind: 'crash_loop'; reloads: number }): void;
}

/** Brings a page back whose process has died. One that keeps dying is the user's to decide about. */
export function attachRendererRecovery(page: Page, options: RendererRecoveryOptions): void {
  const { isQuitting, reload, clock, askToReloadOrQuit, quit, reportAskFailure, reportCrashLoop } = options;
  const boundary = createTaskBoundaryPolicy({ name: 'tamb-renderer-recovery', clock });
  let crashes: number[] = [];
  let isAsking = false;

  const isOver = () => isQuitting() || page.isGone;
  const reloadSoon = () =>
    boundary.arm(() => {
      if (!isOver()) reload();
    });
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
    if (isAsking || isOver()) return;
    const now = clock.now();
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

  page.onProcessGone((reason) => {
    if (reason !== 'clean-exit') noteCrash();
  });
  if (page.hasCrashed) noteCrash();
}
