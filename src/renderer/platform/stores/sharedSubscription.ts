import { createListeners, type Listeners } from '../../../foundation/ports/listeners.ts';
import type { CellView, SnapshotCell } from '../../../foundation/resources/cell.ts';

/** A cell, or whatever else has a value that can be followed. */
export type Store<S> = CellView<S> & Partial<Pick<SnapshotCell<S>, 'subscribeCommits'>>;

interface SharedSubscription {
  listeners: Listeners<[]>;
  release: () => void;
}

const subscriptions = new WeakMap<object, SharedSubscription>();

/** However many follow a store, the store has one subscriber. */
export function followStore(store: Store<unknown>, fn: () => void): () => void {
  const shared = subscriptions.get(store) ?? subscribeTo(store);
  const stop = shared.listeners.add(fn);
  return () => {
    stop();
    if (shared.listeners.count > 0 || subscriptions.get(store) !== shared) return;
    subscriptions.delete(store);
    shared.release();
  };
}

function subscribeTo(store: Store<unknown>): SharedSubscription {
  const listeners = createListeners();
  const release = store.subscribeCommits
    ? store.subscribeCommits(listeners.tell)
    : store.subscribe(listeners.tell);
  const shared = { listeners, release };
  subscriptions.set(store, shared);
  return shared;
}
