// LATER(commerce): the product's stage looks its product up, and shows similar ones.
import type { ProductKey } from '../../../client/media/productLookups.ts';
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
    product: state?.phase === 'found' ? state.product : null,
    lookUp(): void {
      if (key) reportOutcome('product-lookup', store.lookUp(key));
    },
  };
}
