import type { SnapshotCell } from '../../../foundation/resources/cell.ts';
import { fulfilledView, type PromiseView, rejectedView } from '../../../foundation/resources/promiseView.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { ReleasedError, type Resource } from '../../../foundation/resources/resource.ts';

/** A selection from a settled state, or the promise of one. */
export interface SelectedView<T, V> {
  promise: PromiseView<ReadState<T>>;
  selection: { value: V } | null;
}

/**
 * A resource as a store of promises: a component waits only for a resource that never loaded, and keeps the last
 * settled state while it loads again. One state has one promise, so nobody waits for what is there.
 */
export interface ResourceSuspenseBinding<T> extends SnapshotCell<PromiseView<ReadState<T>>> {
  readonly released: boolean;
  /** The same function for the same selector. */
  pick<V>(select: (state: ReadState<T>) => V): (promise: PromiseView<ReadState<T>>) => SelectedView<T, V>;
  /** The same function for the same comparison. */
  same<V>(equals: (a: V, b: V) => boolean): (a: SelectedView<T, V>, b: SelectedView<T, V>) => boolean;
}

export function createResourceSuspenseBinding<T>(resource: Resource<T>): ResourceSuspenseBinding<T> {
  const { snapshots } = resource;
  const promises = new WeakMap<ReadState<T>, PromiseView<ReadState<T>>>();
  let lastSettled: ReadState<T> | null = null;
  let awaited: PromiseView<ReadState<T>> | null = null;
  let released: PromiseView<never> | null = null;

  const note = (state: ReadState<T>) => {
    if (state.status !== 'loading') lastSettled = state;
    else if (state.previous === undefined) lastSettled = null;
  };
  resource.onSettle(note);

  const promiseOf = (state: ReadState<T>) => {
    // Whoever waited for this state finds the promise that it waited for.
    const isAwaited = awaited?.status === 'fulfilled' && awaited.value === state;
    const promise = (isAwaited ? awaited : promises.get(state)) ?? fulfilledView(state);
    promises.set(state, promise);
    return promise;
  };

  const waitForSettled = () => {
    try {
      awaited = resource.promise();
      return awaited;
    } catch (error) {
      if (!(error instanceof ReleasedError)) throw error;
      released ??= rejectedView(error);
      return released;
    }
  };

  return {
    name: snapshots.name,
    get version() {
      return snapshots.version;
    },
    get released() {
      return resource.isReleased;
    },
    subscribe: snapshots.subscribe,
    subscribeCommits: snapshots.subscribeCommits,
    get() {
      note(snapshots.get());
      return lastSettled ? promiseOf(lastSettled) : waitForSettled();
    },
    pick: remembered(pickWith) as ResourceSuspenseBinding<T>['pick'],
    same: remembered(sameBy) as ResourceSuspenseBinding<T>['same'],
  };
}

const pickWith =
  (select: (state: ReadState<unknown>) => unknown) =>
  (promise: PromiseView<ReadState<unknown>>): SelectedView<unknown, unknown> => ({
    promise,
    selection: promise.status === 'fulfilled' ? { value: select(promise.value) } : null,
  });

const sameBy =
  (equals: (a: unknown, b: unknown) => boolean) =>
  (a: SelectedView<unknown, unknown>, b: SelectedView<unknown, unknown>): boolean =>
    a.promise === b.promise ||
    (a.selection !== null && b.selection !== null && equals(a.selection.value, b.selection.value));

function remembered<K extends object, R>(make: (key: K) => R): (key: K) => R {
  const made = new WeakMap<K, R>();
  return (key) => {
    const known = made.get(key) ?? make(key);
    made.set(key, known);
    return known;
  };
}
