import { type Clock, realClock } from '../clock.ts';
import { createListeners } from '../ports/listeners.ts';
import { createAsyncValueCell } from './asyncValueCell.ts';
import { type CellOptions, type CommitMode, createCell, type SnapshotCell } from './cell.ts';
import type { ClientFailure } from './clientFailure.ts';
import { registerForInspection, releaseDevToolsRegistration } from './inspection.ts';
import type { PromiseView } from './promiseView.ts';
import { createReadEngine, type ReadMode } from './readEngine.ts';
import { type ReadState, shownValue } from './readState.ts';

/** A view that comes and goes mustn't ask each time for what couldn't be read. One that is opened later does. */
const FAILURE_HOLDS_MS = 5_000;

export interface ReadObserver {
  noteSuccess(): void;
  noteFailure(failure: ClientFailure): void;
}

export interface ResourceOptions<T> extends CellOptions {
  /** Null or undefined publishes `empty`. An expected failure is a `ClientError`; anything else is a fault. */
  read(signal: AbortSignal): Promise<T | null | undefined>;
  /** How urgently the screen follows. */
  commit?: CommitMode;
  /** Failures with these codes mean that the value can't be had here. */
  unavailableCodes?: readonly string[];
  /** How long `load` counts a value as fresh: for good, unless given. A failure never holds longer than 5 s. */
  freshMs?: number;
  /** A value stays on show while it is read again, and isn't replaced when `isSameValue` says so. */
  quietRevalidation?: { isSameValue(previous: T, next: T): boolean };
  readObserver?: ReadObserver;
  /** `keep-value`: a failed read keeps the value that was there. */
  failurePolicy?: 'show' | 'keep-value';
  clock?: Clock;
}

/** A value that is read from elsewhere, with all that can happen to it on the way. */
export interface Resource<T> {
  readonly snapshots: SnapshotCell<ReadState<T>>;
  readonly isReleased: boolean;
  /** Reads when there is nothing fresh. A newer read may have taken over when it resolves. */
  load(): Promise<void>;
  /** Reads again now. */
  refresh(): Promise<void>;
  /** Reads again after a failure or when the value is stale; for reconnects and returning windows. */
  heal(): Promise<void>;
  /** Installs what the work gives; after a failure reads again, and the caller gets the error. */
  write<R extends T | null | undefined>(work: () => Promise<R>): Promise<R>;
  /** The same, but an expected failure becomes the state. */
  settleWrite(work: () => Promise<T | null | undefined>): Promise<void>;
  /** Takes in a pushed value. */
  ingest(value: T | null | undefined): void;
  /** Back to the state before any read. */
  reset(): void;
  /** The next `load` reads again. */
  expire(): void;
  /** Hears each end of a read or write, also one that changed nothing. */
  onSettle(fn: (state: ReadState<T>) => void): () => void;
  /** The next settled state. Throws a `ReleasedError` once the resource is disposed. */
  promise(): PromiseView<ReadState<T>>;
  dispose(): void;
}

export class ReleasedError extends Error {
  constructor(name: string) {
    super(`The store "${name}" was released`);
    this.name = 'ReleasedError';
  }
}

export function createResource<T>(options: ResourceOptions<T>): Resource<T> {
  const { commit, unavailableCodes = [], freshMs = Infinity, quietRevalidation, readObserver } = options;
  const { failurePolicy = 'show', clock = realClock } = options;
  const cell = createCell<ReadState<T>>({ status: 'loading' }, options);
  const nextSettled = createAsyncValueCell<ReadState<T>>();
  const settleListeners = createListeners<[ReadState<T>]>();
  let settledAt = 0;
  let isExpired = false;
  let wasAsked = false;
  let isReleased = false;

  const publish = (state: ReadState<T>) => {
    cell.set(state, commit);
    const shown = cell.get();
    if (shown.status !== 'loading') nextSettled.settle(shown);
  };

  const settle = (state: ReadState<T>) => {
    settledAt = clock.monotonicNow();
    publish(state);
    settleListeners.tell(cell.get());
  };

  const install = (value: T | null | undefined) =>
    settle(value == null ? { status: 'empty' } : { status: 'ready', value });

  const installFailure = (failure: ClientFailure) => {
    const previous = shownValue(cell.get());
    if (unavailableCodes.includes(failure.code)) settle({ status: 'unavailable', reason: failure.code });
    else if (previous === undefined) settle({ status: 'failed', failure });
    else if (failurePolicy === 'keep-value') settle({ status: 'ready', value: previous });
    else settle({ status: 'failed', failure, previous });
  };

  const engine = createReadEngine<T | null | undefined>({
    readOnce: (signal) => options.read(signal),
    beforeRead(mode) {
      wasAsked = true;
      // An expiry from here on also concerns what this read brings.
      isExpired = false;
      if (mode === 'quiet') return;
      const previous = shownValue(cell.get());
      publish(previous === undefined ? { status: 'loading' } : { status: 'loading', previous });
    },
    installRead(value) {
      readObserver?.noteSuccess();
      const previous = shownValue(cell.get());
      const isSame =
        value != null && previous !== undefined && quietRevalidation?.isSameValue(previous, value);
      install(isSame ? previous : value);
    },
    installReadFailure({ failure }) {
      readObserver?.noteFailure(failure);
      installFailure(failure);
    },
  });

  const installWritten = (value: T | null | undefined) => {
    isExpired = false;
    install(value);
  };

  const holdsMs = () => (cell.get().status === 'failed' ? Math.min(freshMs, FAILURE_HOLDS_MS) : freshMs);
  const isStale = () => isExpired || clock.monotonicNow() - settledAt >= holdsMs();
  const rereadMode = (): ReadMode => (quietRevalidation && cell.get().status === 'ready' ? 'quiet' : 'loud');

  const load = async () => {
    if (engine.isReading || cell.get().status === 'loading' || isStale())
      await engine.dispatchRead(rereadMode());
  };

  const waitForSettled = () =>
    new Promise<ReadState<T>>((resolve) => {
      // A fault ends up uncaught, where it is reported; the next settled state still ends the wait.
      void load().then(() => {
        const state = cell.get();
        if (state.status !== 'loading') resolve(state);
      });
    });

  const clear = () => {
    engine.supersede();
    isExpired = false;
    wasAsked = false;
    publish({ status: 'loading' });
  };

  const resource: Resource<T> = {
    snapshots: cell,
    get isReleased() {
      return isReleased;
    },
    load,
    refresh() {
      engine.supersede();
      return engine.dispatchRead(rereadMode());
    },
    async heal() {
      const { status } = cell.get();
      if (status === 'failed') await engine.dispatchRead();
      else if (status === 'loading' ? wasAsked : status === 'unavailable' || isStale())
        await engine.dispatchRead('quiet');
    },
    write: (work) => engine.writeWith(work, installWritten),
    settleWrite: (work) => engine.settleWriteWith(work, installWritten),
    ingest: (value) => engine.supersedeWith(() => installWritten(value)),
    reset() {
      if (isReleased) return;
      // Callers that wait go on waiting for the read that starts anew.
      const isAwaited = nextSettled.isPending;
      if (!isAwaited) nextSettled.invalidate();
      clear();
      if (isAwaited) nextSettled.invalidate();
    },
    expire() {
      isExpired = true;
      nextSettled.invalidate();
    },
    onSettle: settleListeners.add,
    promise() {
      if (isReleased) throw new ReleasedError(cell.name);
      return nextSettled.current(waitForSettled);
    },
    dispose() {
      isReleased = true;
      try {
        cell.endObservation();
      } finally {
        engine.dispose();
        releaseDevToolsRegistration(resource);
      }
    },
  };

  if (options.name !== undefined)
    registerForInspection(resource, {
      kind: 'store',
      store: { get: cell.get, subscribe: cell.subscribe },
      family: 'resource',
      subscribers: () => cell.observerCount,
    });
  return resource;
}
