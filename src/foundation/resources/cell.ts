import { createListeners, type Listeners } from '../ports/listeners.ts';
import { flushScheduler } from './flushScheduler.ts';
import type { StoreMeasures } from './storeMeasures.ts';
import { structuralEquals } from './structuralEquals.ts';

/** `transition` marks a change that the screen may show late, so that typing never waits for it. */
export type CommitMode = 'default' | 'transition';

export interface CellView<T> {
  get(): T;
  /** Tells of each published change. */
  subscribe(fn: () => void): () => void;
}

export interface SnapshotCell<T> extends CellView<T> {
  readonly name: string;
  /** Rises by one with each published change. */
  readonly version: number;
  /** Tells once per flush, when all stores that changed in it have published. */
  subscribeCommits(fn: () => void): () => void;
}

export interface Cell<T> extends SnapshotCell<T> {
  readonly observerCount: number;
  /**
   * A value that says the same as the present one changes nothing. Without a mode, a change that follows from
   * another is as urgent as that one.
   */
  set(value: T, mode?: CommitMode): void;
  update(fn: (old: T) => T, mode?: CommitMode): void;
  measureWith(measures: StoreMeasures): void;
  /** Ends for good what began with the first observer, though some observers may still be there. */
  endObservation(): void;
}

export interface CellOptions {
  name?: string;
  /** Called with the first observer; what it returns runs when the last one has gone. */
  onObserved?: () => (() => void) | void;
}

export const UNNAMED = 'unnamed';

export function createCell<T>(initial: T, { name = UNNAMED, onObserved }: CellOptions = {}): Cell<T> {
  let value = initial;
  let published = initial;
  let version = 0;
  let isQueued = false;
  let isCommitQueued = false;
  let measures: StoreMeasures | null = null;
  let whenUnobserved: (() => void) | void;
  let isObservable = true;
  const listeners = createListeners();
  const commitListeners = createListeners();

  const commit = () => {
    isCommitQueued = false;
    commitListeners.tell();
  };

  const publish = () => {
    isQueued = false;
    if (Object.is(value, published)) return;
    published = value;
    version++;
    if (commitListeners.count > 0 && !isCommitQueued) {
      isCommitQueued = true;
      flushScheduler.activeFlush?.deferred.push(commit);
    }
    const startMs = measures?.active ? measures.now() : null;
    listeners.tell();
    if (startMs === null || !measures) return;
    const durationMs = measures.now() - startMs;
    measures.record({ startMs, durationMs, detail: { kind: 'publish', store: name } });
  };

  const set = (next: T, mode?: CommitMode) => {
    if (structuralEquals(value, next)) return;
    // A batch that ends where it began has changed nothing.
    value = isQueued && structuralEquals(published, next) ? published : next;
    if (isQueued) return;
    isQueued = flushScheduler.defer(publish);
    if (!isQueued) flushScheduler.inFlush(mode, publish, undefined);
  };

  const leaveObserved = () => {
    const end = whenUnobserved;
    whenUnobserved = undefined;
    end?.();
  };
  const observerCount = () => listeners.count + commitListeners.count;
  const subscribeTo = (list: Listeners<[]>) => (fn: () => void) => {
    const isFirst = observerCount() === 0;
    const stop = list.add(fn);
    if (isFirst && isObservable) whenUnobserved = onObserved?.();
    return () => {
      const countBefore = observerCount();
      stop();
      if (countBefore > 0 && observerCount() === 0) leaveObserved();
    };
  };

  return {
    name,
    get version() {
      return version;
    },
    get observerCount() {
      return observerCount();
    },
    get: () => value,
    set,
    update: (fn, mode) => set(fn(value), mode),
    subscribe: subscribeTo(listeners),
    subscribeCommits: subscribeTo(commitListeners),
    measureWith(given) {
      measures = given;
    },
    endObservation() {
      isObservable = false;
      leaveObserved();
    },
  };
}

export function isCell(value: unknown): value is Cell<unknown> {
  return typeof value === 'object' && value !== null && 'subscribeCommits' in value && 'measureWith' in value;
}
