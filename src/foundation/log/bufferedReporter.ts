export interface BufferedReporterOptions {
  /** How many reports are held while nobody consumes them. */
  capacity: number;
  overflow: 'drop-newest' | 'drop-oldest';
  /** Without it, a replay that fails loses the remaining reports. */
  onReplayFailure?: (failure: unknown) => void;
}

/** Lets components report before the consumer of their reports exists. */
export interface BufferedReporter<Report extends unknown[]> {
  /**
   * The new consumer first gets what was held, in order, and then hears how many there was no room for. Null removes
   * the consumer and forgets what is held.
   */
  install(consumer: ((...report: Report) => void) | null, onDropped?: (count: number) => void): void;
  report(...report: Report): void;
}

export function createBufferedReporter<Report extends unknown[]>({
  capacity,
  overflow,
  onReplayFailure,
}: BufferedReporterOptions): BufferedReporter<Report> {
  let installed: ((...report: Report) => void) | null = null;
  let held: Report[] = [];
  let dropped = 0;

  return {
    install(consumer, onDropped) {
      installed = consumer;
      const replayed = held;
      const missing = dropped;
      held = [];
      dropped = 0;
      if (!consumer) return;
      for (const report of replayed) {
        try {
          consumer(...report);
        } catch (failure) {
          if (!onReplayFailure) throw failure;
          onReplayFailure(failure);
        }
      }
      if (missing > 0) onDropped?.(missing);
    },
    report(...report) {
      if (installed) return installed(...report);
      if (held.length >= capacity) {
        dropped++;
        if (overflow === 'drop-newest') return;
        held.shift();
      }
      held.push(report);
    },
  };
}
