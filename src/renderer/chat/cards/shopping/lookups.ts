import type { ProductKey } from '../../../client/lookups/productLookups.ts';
import type { TryOnKey } from '../../../client/lookups/shoppingTryOn.ts';
import { useClient } from '../../../client/useClient.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';

export function useSimilarProducts(key: ProductKey) {
  const { similarProducts: store } = useClient();
  return {
    state: useStoreSelector(store.snapshots, (states) => store.stateOf(states, key), Object.is),
    search: () => reportOutcome('similar-products', store.search(key)),
    retry: () => reportOutcome('similar-products', store.retry(key)),
  };
}

export function useShoppingProductLookup(key: ProductKey | null) {
  const { shoppingProductLookup: store } = useClient();
  const state = useStoreSelector(store.snapshots, (states) => key && store.stateOf(states, key), Object.is);
  return {
    found: state?.phase === 'found' ? state : null,
    lookUp(): void {
      if (key) reportOutcome('product-lookup', store.lookUp(key));
    },
  };
}

/** The pictures of the user wearing the product. */
export function useProductTryOn(key: TryOnKey | null) {
  const { shoppingTryOn: store } = useClient();
  return {
    state: useStoreSelector(store.snapshots, (states) => key && store.stateOf(states, key), Object.is),
    load(): void {
      if (key) reportOutcome('try-on-images', store.load(key));
    },
  };
}
