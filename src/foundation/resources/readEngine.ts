import { ClientError } from './clientFailure.ts';

/** `quiet` keeps what is on show while the read is under way. */
export type ReadMode = 'loud' | 'quiet';

export interface ReadEngineOptions<T> {
  beforeRead?(mode: ReadMode): void;
  readOnce(signal: AbortSignal): Promise<T>;
  installRead(value: T): void;
  installReadFailure(error: ClientError): void;
}

/**
 * Reads, writes and pushed values of one store, where whatever starts later wins: what an older read brings is
 * dropped, and its signal is cancelled.
 */
export interface ReadEngine {
  readonly isReading: boolean;
  /** Joins the read in flight. Only faults reject: an expected failure is installed. */
  dispatchRead(mode?: ReadMode): Promise<void>;
  supersede(): void;
  /** Runs the work and ignores every read under way, in one step. */
  supersedeWith(work: () => void): void;
  /** Installs what the work gives. After a failure the source is read again, and the writer gets the error. */
  writeWith<R>(work: () => Promise<R>, install: (result: R) => void): Promise<R>;
  /** The same, but an expected failure is installed like a read's. */
  settleWriteWith<R>(work: () => Promise<R>, install: (result: R) => void): Promise<void>;
  dispose(): void;
}

export function createReadEngine<T>(options: ReadEngineOptions<T>): ReadEngine {
  let generation = 0;
  let inFlight: Promise<void> | null = null;
  let controller: AbortController | null = null;
  let isDisposed = false;

  const takeController = () => {
    const taken = controller;
    controller = null;
    return taken;
  };

  const supersede = () => {
    generation++;
    inFlight = null;
    takeController()?.abort();
  };

  const supersedeWith = (work: () => void) => {
    if (isDisposed) return;
    const expected = generation + 1;
    supersede();
    // A listener of the cancellation has put something newer in place.
    if (generation !== expected) return;
    generation++;
    inFlight = null;
    const startedMeanwhile = takeController();
    try {
      work();
    } finally {
      startedMeanwhile?.abort();
    }
  };

  const dispatchRead = (mode: ReadMode = 'loud'): Promise<void> => {
    if (isDisposed) return Promise.resolve();
    if (inFlight) return inFlight;
    const started = generation;
    options.beforeRead?.(mode);
    if (generation !== started || inFlight) return inFlight ?? Promise.resolve();

    const own = new AbortController();
    controller = own;
    const endsAsCurrent = () => {
      if (controller === own) controller = null;
      if (inFlight === reading) inFlight = null;
      return !isDisposed && generation === started;
    };
    const reading: Promise<void> = Promise.try(options.readOnce, own.signal).then(
      (value) => {
        if (endsAsCurrent()) options.installRead(value);
      },
      (error: unknown) => {
        if (!endsAsCurrent()) return;
        if (!(error instanceof ClientError)) throw error;
        options.installReadFailure(error);
      },
    );
    if (generation === started) inFlight ??= reading;
    return reading;
  };

  const startWrite = <R>(work: () => Promise<R>) => {
    supersede();
    const started = generation;
    return {
      written: Promise.resolve().then(work),
      isCurrent: () => !isDisposed && generation === started,
    };
  };

  return {
    get isReading() {
      return inFlight !== null;
    },
    dispatchRead,
    supersede,
    supersedeWith,
    async writeWith(work, install) {
      const { written, isCurrent } = startWrite(work);
      try {
        const result = await written;
        if (isCurrent()) supersedeWith(() => install(result));
        return result;
      } catch (error) {
        if (isCurrent()) supersedeWith(() => void dispatchRead());
        throw error;
      }
    },
    async settleWriteWith(work, install) {
      const { written, isCurrent } = startWrite(work);
      try {
        const result = await written;
        if (isCurrent()) supersedeWith(() => install(result));
      } catch (error) {
        if (!isCurrent() || !(error instanceof ClientError)) throw error;
        supersedeWith(() => options.installReadFailure(error));
      }
    },
    dispose() {
      if (isDisposed) return;
      isDisposed = true;
      supersede();
    },
  };
}
