import { faultClassOf } from '../../contracts/bridges/faultReport.ts';
import type { Life } from '../../desktop-runtime/contract/life.ts';
import type { Clock } from '../../foundation/clock.ts';
import { createBufferedReporter } from '../../foundation/log/bufferedReporter.ts';
import type { MainWindows } from '../windows/mainWindows.ts';
import { createBootOutcomeTracker } from './bootOutcome.ts';
import type { SkevReliabilitySignal } from './signals.ts';

export type TakeSignal = (event: SkevReliabilitySignal, atMs: number) => void;

/** Takes signals of how well the app runs, from the first moment on. */
export interface ReliabilityReports {
  report(event: SkevReliabilitySignal): void;
  /** Null: no signals are kept. */
  attach(take: TakeSignal | null): void;
}

export function createReliabilityReports(now: () => number): ReliabilityReports {
  const signals = createBufferedReporter<Parameters<TakeSignal>>({
    capacity: 100,
    overflow: 'drop-newest',
    onReplayFailure: () => {},
  });
  return {
    report: (event) => signals.report(event, now()),
    attach: (take) => signals.install(take ?? (() => {})),
  };
}

/** Reports what befalls the host and its windows. */
export function watchReliability({
  clock,
  life,
  mainWindows,
  report,
}: Pick<ReliabilityReports, 'report'> & {
  clock: Clock;
  life: Pick<Life, 'onQuitBegan'>;
  mainWindows: Pick<MainWindows, 'onChanged'>;
}): void {
  const boot = createBootOutcomeTracker({ clock, startedAtMs: 0, onSettle: report });
  mainWindows.onChanged((window) => {
    if (!window) return;
    boot.watch(window);
    window.page.onProcessGone((reason) =>
      report({ kind: 'window_gone', reason: reason === 'clean-exit' ? 'clean_exit' : reason }),
    );
    window.page.onContentLost(({ reason }) => report({ kind: 'frame_gone', reason }));
  });
  life.onQuitBegan(boot.abort);
  process.on('uncaughtException', (error, origin) => {
    boot.mainFault();
    report({ kind: 'main_fault', origin, errorClass: faultClassOf(error) });
  });
}
