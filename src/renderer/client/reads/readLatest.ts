import type { Clock } from '../../../foundation/clock.ts';
import { createSingleFlight, type SingleFlight } from '../../../foundation/resources/singleFlight.ts';

/** Knows since when its value holds: everything that changed after `readAtMs` may be missing from it. */
export interface LatestReader extends SingleFlight {
  /** On the monotonic clock. Null when nothing that still counts has been read. */
  readonly readAtMs: number | null;
}

export function createLatestReader<T>(options: {
  clock: Clock;
  read(): Promise<T>;
  install(value: T): void;
  installFailure?(error: unknown): void;
}): LatestReader {
  const { clock, read, install, installFailure } = options;
  let readAtMs: number | null = null;
  const flight = createSingleFlight({
    async read() {
      const issuedAtMs = clock.monotonicNow();
      return { issuedAtMs, result: await read() };
    },
    install({ issuedAtMs, result }) {
      readAtMs = issuedAtMs;
      install(result);
    },
    installFailure(error) {
      readAtMs = null;
      if (!installFailure) throw error;
      installFailure(error);
    },
  });
  return {
    get isInFlight() {
      return flight.isInFlight;
    },
    get readAtMs() {
      return readAtMs;
    },
    run: flight.run,
    runLatest: flight.runLatest,
    supersede() {
      readAtMs = null;
      flight.supersede();
    },
    dispose: flight.dispose,
  };
}
