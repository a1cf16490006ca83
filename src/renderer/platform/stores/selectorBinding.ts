import { startTransition } from 'react';
import { flushScheduler } from '../../../foundation/resources/flushScheduler.ts';
import { followStore, type Store } from './sharedSubscription.ts';

export interface Selection<S, V> {
  select: (snapshot: S) => V;
  equals: (a: V, b: V) => boolean;
}

/** What a component shows of a store, and what that was made from. */
export interface Shown<S, V> {
  store: Store<S>;
  snapshot: S;
  /** None when it failed: rendering then selects anew, and fails too unless the component is on its way out. */
  selected: { by: (snapshot: S) => V; value: V } | null;
}

export function showOf<S, V>(store: Store<S>, snapshot: S, select: (snapshot: S) => V): Shown<S, V> {
  try {
    return { store, snapshot, selected: { by: select, value: select(snapshot) } };
  } catch {
    return { store, snapshot, selected: null };
  }
}

export interface SelectorBinding<S, V> {
  /** Says, after each rendering, what the component selects now. */
  settle(store: Store<S>, selection: Selection<S, V>): void;
  subscribe(store: Store<S>): () => void;
}

/** Follows a store for one component, and renders it only when its selection changed. */
export function createSelectorBinding<S, V>(
  first: { shown: Shown<S, V>; selection: Selection<S, V> },
  render: (next: Shown<S, V>) => void,
): SelectorBinding<S, V> {
  let { shown, selection } = first;
  /** Newer than what is shown, with an equal selection. */
  let skipped: Shown<S, V> | null = null;

  const take = (store: Store<S>, snapshot: S) => {
    const next = showOf(store, snapshot, selection.select);
    const isSame =
      shown.store === store &&
      shown.selected !== null &&
      next.selected !== null &&
      selection.equals(shown.selected.value, next.selected.value);
    skipped = isSame ? next : null;
    if (isSame) return;
    shown = next;
    if (flushScheduler.activeFlush?.transitionOnly) startTransition(() => render(next));
    else render(next);
  };

  return {
    settle(store, next) {
      selection = next;
      if (shown.store !== store) return;
      if (shown.selected?.by !== next.select) shown = showOf(store, shown.snapshot, next.select);
      if (skipped && skipped.selected?.by !== next.select) take(store, skipped.snapshot);
    },
    subscribe(store) {
      const stop = followStore(store, () => take(store, store.get()));
      const newest = skipped ?? shown;
      // The store may have changed between the rendering and now.
      if (newest.store !== store || newest.snapshot !== store.get()) take(store, store.get());
      return stop;
    },
  };
}
