import { type PromiseView, fulfilledView } from '../../../foundation/resources/promiseView.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { ReleasedError, type Resource } from '../../../foundation/resources/resource.ts';

/** What a component can draw, or wait for. */
interface SettledView<T> {
  readonly promise: PromiseView<ReadState<T>>;
}

/** The resource was disposed before anything had come. */
interface FailureView {
  readonly error: ReleasedError;
}

export type ResourceView<T> = SettledView<T> | FailureView;

/** A view with what a component chose from it, once there is something to choose from. */
export type SelectedView<T, V> =
  (SettledView<T> & { readonly selected: { readonly value: V } | null }) | FailureView;

const itself = (state: unknown) => state;

/**
 * A resource for components that wait for it. They wait until it has first been read; while it is read again, they
 * keep what was there. The same state always comes with the same promise, or React would wait anew.
 */
export class ResourceSuspenseBinding<T> {
  readonly #resource: Resource<T>;
  #lastSettled: ReadState<T> | null = null;
  #failure: FailureView | null = null;
  readonly #views = new WeakMap<PromiseView<ReadState<T>>, SettledView<T>>();
  readonly #fulfilled = new WeakMap<ReadState<T>, PromiseView<ReadState<T>>>();
  /** Promises that somebody has waited for, by the state that came. */
  readonly #awaited = new WeakMap<ReadState<T>, PromiseView<ReadState<T>>>();
  readonly #watched = new WeakSet<PromiseView<ReadState<T>>>();
  readonly #pickers = new WeakMap<object, unknown>();
  readonly #comparers = new WeakMap<object, unknown>();

  constructor(resource: Resource<T>) {
    this.#resource = resource;
    resource.onSettle((state) => {
      if (state.status !== 'loading') this.#lastSettled = state;
    });
  }

  get name(): string {
    return this.#resource.snapshots.name;
  }

  get released(): boolean {
    return this.#resource.isReleased;
  }

  get version(): number {
    return this.#resource.snapshots.version;
  }

  readonly subscribe = (fn: () => void) => this.#resource.snapshots.subscribe(fn);
  readonly subscribeCommits = (fn: () => void) => this.#resource.snapshots.subscribeCommits(fn);

  readonly get = (): ResourceView<T> => {
    const state = this.#resource.snapshots.get();
    if (state.status !== 'loading') this.#lastSettled = state;
    // It was reset: what was there belongs to somebody else.
    else if (state.previous === undefined) this.#lastSettled = null;
    return this.#lastSettled ? this.#viewOf(this.#promiseOf(this.#lastSettled)) : this.#nextView();
  };

  /** The same function for the same selector, so that nothing is selected anew without need. */
  pick<V>(select: (state: ReadState<T>) => V): (view: ResourceView<T>) => SelectedView<T, V>;
  pick(): (view: ResourceView<T>) => SelectedView<T, ReadState<T>>;
  pick(select: (state: ReadState<T>) => unknown = itself) {
    return kept(this.#pickers, select, () => (view: ResourceView<T>) => {
      if ('error' in view) return view;
      const { promise } = view;
      return { promise, selected: promise.status === 'fulfilled' ? { value: select(promise.value) } : null };
    });
  }

  same<V>(equals: (a: V, b: V) => boolean): (a: SelectedView<T, V>, b: SelectedView<T, V>) => boolean {
    return kept(this.#comparers, equals, () => (a: SelectedView<T, V>, b: SelectedView<T, V>) => {
      if ('error' in a || 'error' in b) return a === b;
      if (a.promise === b.promise) return true;
      return a.selected !== null && b.selected !== null && equals(a.selected.value, b.selected.value);
    });
  }

  #nextView(): ResourceView<T> {
    if (this.#failure) return this.#failure;
    try {
      const promise = this.#resource.promise();
      if (promise.status === 'pending' && !this.#watched.has(promise)) {
        this.#watched.add(promise);
        promise.then(
          (state) => this.#awaited.set(state, promise),
          () => {},
        );
      }
      return this.#viewOf(promise);
    } catch (error) {
      if (!(error instanceof ReleasedError)) throw error;
      this.#failure = { error };
      return this.#failure;
    }
  }

  #promiseOf(state: ReadState<T>): PromiseView<ReadState<T>> {
    return this.#awaited.get(state) ?? kept(this.#fulfilled, state, () => fulfilledView(state));
  }

  #viewOf(promise: PromiseView<ReadState<T>>): SettledView<T> {
    return kept(this.#views, promise, () => ({ promise }));
  }
}

/** What the map has for the key, made on first use. */
function kept<K extends object, V>(map: WeakMap<K, unknown>, key: K, make: () => V): V {
  const known = map.get(key) as V | undefined;
  if (known !== undefined) return known;
  const made = make();
  map.set(key, made);
  return made;
}
