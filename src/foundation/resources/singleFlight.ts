export interface SingleFlightOptions<T> {
  read(): Promise<T>;
  install(value: T): void;
  /** Without it, a failed read rejects `run`. */
  installFailure?(error: unknown): void;
}

/** Only the newest of overlapping reads installs its result; callers that waited for an older one just go on. */
export interface SingleFlight {
  readonly isInFlight: boolean;
  /** Joins the read in flight, or starts one. */
  run(): Promise<void>;
  runLatest(): Promise<void>;
  /** Drops the result of the read in flight. */
  supersede(): void;
  dispose(): void;
}

export function createSingleFlight<T>({
  read,
  install,
  installFailure,
}: SingleFlightOptions<T>): SingleFlight {
  let current: { settled: Promise<void> } | null = null;
  let isDisposed = false;

  const start = () => {
    const flight = { settled: Promise.resolve() };
    const endsAsCurrent = () => {
      if (current !== flight) return false;
      current = null;
      return true;
    };
    current = flight;
    flight.settled = Promise.try(read).then(
      (value) => {
        if (endsAsCurrent()) install(value);
      },
      (error: unknown) => {
        if (!endsAsCurrent()) return;
        if (!installFailure) throw error;
        installFailure(error);
      },
    );
    return flight.settled;
  };

  const run = () => {
    if (isDisposed) return Promise.resolve();
    return current?.settled ?? start();
  };

  return {
    get isInFlight() {
      return current !== null;
    },
    run,
    runLatest() {
      current = null;
      return run();
    },
    supersede() {
      current = null;
    },
    dispose() {
      isDisposed = true;
      current = null;
    },
  };
}
