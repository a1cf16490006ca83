import { createStaleGuard } from '../tasks/staleGuard.ts';
import { fulfilledView, type PendingView, type PromiseView, pendingView } from './promiseView.ts';

/** Hands out one promise for as long as its value stays the newest. */
export interface AsyncValueCell<T> {
  readonly isPending: boolean;
  /** The promise in hand, if any. */
  peek(): PromiseView<T> | null;
  /** The promise in hand, or a new one that the factory's outcome settles. */
  current(factory: () => Promise<T>): PromiseView<T>;
  settle(value: T): void;
  /** What was known counts no more: a pending promise waits for a fresh start, a settled one is replaced. */
  invalidate(): void;
}

export function createAsyncValueCell<T>(): AsyncValueCell<T> {
  let view: PromiseView<T> | null = null;
  let waiting: { entry: PendingView<T>; start: () => Promise<T> } | null = null;
  /** Becomes a promise only when somebody asks for one. */
  let held: { value: T } | null = null;
  let isStale = false;
  const loads = createStaleGuard();

  const isPending = () => view?.status === 'pending';

  const peek = () => {
    if (!view && held) {
      view = fulfilledView(held.value);
      held = null;
    }
    return view;
  };

  /** Only the newest start's outcome counts. */
  const startWaiting = ({ entry, start }: NonNullable<typeof waiting>) => {
    const isStale = loads.supersede();
    start().then(
      (value) => {
        if (!isStale()) entry.fulfil(value);
      },
      (reason: unknown) => {
        if (!isStale()) entry.reject(reason);
      },
    );
  };

  return {
    get isPending() {
      return isPending();
    },
    peek,
    current(start) {
      const known = peek();
      if (known && !isStale) return known;
      const entry = pendingView<T>();
      view = entry.view;
      waiting = { entry, start };
      isStale = false;
      startWaiting(waiting);
      return entry.view;
    },
    settle(value) {
      isStale = false;
      if (isPending()) return waiting?.entry.fulfil(value);
      if (held && Object.is(held.value, value)) return;
      if (view?.status === 'fulfilled' && Object.is(view.value, value)) return;
      view = null;
      held = { value };
    },
    invalidate() {
      if (isPending() && waiting) startWaiting(waiting);
      else if (view || held) isStale = true;
    },
  };
}
