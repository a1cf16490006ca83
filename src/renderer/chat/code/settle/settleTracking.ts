import type { Clock } from '../../../../foundation/clock.ts';
import { createDebouncePolicy } from '../../../../foundation/timing/debounce.ts';
import type { LongTask, LongTaskWatcher } from './longTasks.ts';
import { type CodeHighlightMount, type CodeHighlightReport, reportOf } from './settleMount.ts';

// A tracker is `watching` until the first coloured token shows, `colored` while it waits for the records of the last
// long tasks, and then `done`. It reports at most once, and not at all for code that gets no colour.

export interface SettleDeps {
  clock: Clock;
  watchLongTasks: LongTaskWatcher;
  /** Undefined while the highlighter can't tell yet. */
  colorsAny(): boolean | undefined;
  onLexed(listener: () => void): () => void;
  report(report: CodeHighlightReport): void;
  onColored(coloredAt: number): void;
  onDone(): void;
}

type Phase = { kind: 'watching' } | { kind: 'colored'; at: number } | { kind: 'done' };

const COLORED_TOKEN = '.ui-default-code__line-content > [style*="color"]';

/** Gives the callback for the element of the block's lines. */
export function trackCodeHighlightSettle(
  mount: CodeHighlightMount,
  deps: SettleDeps,
): (element: Element | null) => (() => void) | undefined {
  const settlePolicy = createDebouncePolicy({
    name: 'tamb.code-highlight.settle',
    delayMs: 500,
    clock: deps.clock,
  });
  let phase: Phase =
    mount.coloredAt === null ? { kind: 'watching' } : { kind: 'colored', at: mount.coloredAt };
  let colorsAny: boolean | undefined;

  return (element) => {
    if (!element || phase.kind === 'done') return undefined;
    const tasks: LongTask[] = [];
    const stopLongTasks = deps.watchLongTasks((more) => tasks.push(...more));
    const observer = new MutationObserver(look);
    const stopListening = deps.onLexed(look);
    const settle = settlePolicy.wrap(finish);

    function stopLooking() {
      observer.disconnect();
      stopListening();
    }

    function stop() {
      stopLooking();
      settle.dispose();
      stopLongTasks?.();
    }

    function finish() {
      const last = phase;
      if (last.kind === 'done') return;
      phase = { kind: 'done' };
      stop();
      if (last.kind === 'colored') {
        const stalls = tasks
          .filter(({ startTime, duration }) => startTime + duration > mount.startedAt && startTime < last.at)
          .map((task) => task.duration);
        deps.report(reportOf(mount, last.at, stopLongTasks ? Math.max(0, ...stalls) : undefined));
      }
      deps.onDone();
    }

    function look() {
      if (phase.kind !== 'watching') return;
      if (element?.querySelector(COLORED_TOKEN)) {
        phase = { kind: 'colored', at: deps.clock.monotonicNow() };
        stopLooking();
        settle();
        deps.onColored(phase.at);
      } else if ((colorsAny ??= deps.colorsAny()) === false) finish();
    }

    if (phase.kind === 'colored') settle();
    else observer.observe(element, { subtree: true, childList: true, attributeFilter: ['style'] });
    look();
    // The tracker that saw the colour arrive is replaced by one whose mount holds that time, and only that one reports.
    return () => (mount.coloredAt === null ? stop() : finish());
  };
}
