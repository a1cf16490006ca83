import type { Product } from '../../../card-formats/shopping/product.ts';
import type { ShoppingCard } from '../../../card-formats/shopping/shopping.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import { type CardKey, cardArgsOf, cardKeyText, createCardLookup } from './cardLookup.ts';

export interface ProductKey extends CardKey {
  productIndex: number;
}

const productKeyText = (key: ProductKey): string => cardKeyText(key, key.productIndex);
export const productArgsOf = (key: ProductKey) => ({ ...cardArgsOf(key), productIndex: key.productIndex });

/** `hidden`: the answer has nothing to show, and asking again wouldn't change that. */
export type SimilarProductsState =
  | { phase: 'idle' | 'searching' | 'hidden' | 'failed'; found: null }
  | { phase: 'found'; found: ShoppingCard };

export function createSimilarProductsStore({
  source,
}: {
  source: Pick<CoordinatorSource, 'searchSimilarProducts'>;
}) {
  const lookup = createCardLookup<ProductKey, SimilarProductsState>(
    'similarProducts',
    { phase: 'idle', found: null },
    productKeyText,
  );
  const searchFrom = (phase: 'idle' | 'failed') => async (key: ProductKey) => {
    if (lookup.stateNow(key).phase !== phase) return;
    await lookup.run(key, {
      pending: { phase: 'searching', found: null },
      failed: { phase: 'failed', found: null },
      async ask() {
        const answer = await source.searchSimilarProducts(productArgsOf(key));
        if (answer.status === 'found') return { phase: 'found', found: answer.card };
        const mayWorkLater = answer.status === 'failed' || answer.status === 'rate_limited';
        return { phase: mayWorkLater ? 'failed' : 'hidden', found: null };
      },
    });
  };
  return { ...lookup.store, search: searchFrom('idle'), retry: searchFrom('failed') };
}

export type ProductLookupState =
  | { phase: 'idle' | 'looking' | 'not_found' | 'unavailable' | 'rate_limited' | 'failed' }
  /** `truncated`: not all of it had room in the answer. */
  | { phase: 'found'; product: Product; truncated: boolean };

export function createShoppingProductLookupStore({
  source,
}: {
  source: Pick<CoordinatorSource, 'lookUpShoppingProduct'>;
}) {
  const lookup = createCardLookup<ProductKey, ProductLookupState>(
    'shoppingProductLookup',
    { phase: 'idle' },
    productKeyText,
  );
  return {
    ...lookup.store,
    async lookUp(key: ProductKey): Promise<void> {
      if (lookup.stateNow(key).phase !== 'idle') return;
      await lookup.run(key, {
        pending: { phase: 'looking' },
        failed: { phase: 'failed' },
        async ask() {
          const answer = await source.lookUpShoppingProduct(productArgsOf(key));
          if (answer.status !== 'found') return { phase: answer.status };
          const { product, truncated } = answer;
          return { phase: 'found', product, truncated };
        },
      });
    },
  };
}
