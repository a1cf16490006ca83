import { useEffect, useLayoutEffect, useState } from 'react';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { createSelectorBinding, showOf } from './selectorBinding.ts';
import type { Store } from './sharedSubscription.ts';

/**
 * What a component needs of a store. It renders again only when that changed. A changed selector first runs on the
 * snapshot that was last drawn, and on the newest before the paint: mind that where its result mounts a view.
 */
export function useStoreSelector<S, V>(
  store: Store<S>,
  select: (snapshot: S) => V,
  equals: (a: V, b: V) => boolean = structuralEquals,
): V {
  const [shown, show] = useState(() => showOf(store, store.get(), select));
  const [binding] = useState(() => createSelectorBinding({ shown, selection: { select, equals } }, show));

  useLayoutEffect(() => binding.settle(store, { select, equals }));
  useEffect(() => binding.subscribe(store), [binding, store]);

  if (shown.store !== store) return select(store.get());
  return shown.selected?.by === select ? shown.selected.value : select(shown.snapshot);
}

const itself = <T>(value: T) => value;

/** The whole value of a store. */
export function useStore<S>(store: Store<S>): S {
  return useStoreSelector<S, S>(store, itself, Object.is);
}
