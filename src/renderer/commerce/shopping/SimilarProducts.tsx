import { type ReactNode, useEffect, useEffectEvent, useMemo } from 'react';
import type { Product } from '../../../card-formats/shopping/product.ts';
import { useSimilarProducts } from '../../chat/cards/shopping/lookups.ts';
import { picksOf, type ShoppingPick } from '../../chat/cards/shopping/picks.ts';
import type { ProductKey } from '../../client/lookups/productLookups.ts';
import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { StageSection } from '../stage-parts/StageSection.tsx';
import { text } from './messages.ts';
import { ProductGrid } from './ProductGrid.tsx';

interface SimilarProductsProps {
  /** Similar products that the Bot has already found. If given, there is no search. */
  alternatives: readonly Product[] | undefined;
  /** Id of the product that the others are like. */
  productId: string;
  productKey: ProductKey | null;
  onOpenPick(pick: ShoppingPick): void;
}

export function SimilarProducts({ alternatives, productId, productKey, onOpenPick }: SimilarProductsProps) {
  const shared = { productId, onOpenPick };
  if (alternatives) return <FoundProducts products={alternatives} {...shared} />;
  return productKey && <SearchedProducts productKey={productKey} {...shared} />;
}

type Shared = Pick<SimilarProductsProps, 'productId' | 'onOpenPick'>;

function SearchedProducts({ productKey, ...shared }: Shared & { productKey: ProductKey }) {
  const say = useTranslate();
  const { state, search, retry } = useSimilarProducts(productKey);
  const onOpen = useEffectEvent(search);
  useEffect(() => onOpen(), []);
  switch (state.phase) {
    case 'hidden':
      return null;
    case 'idle':
    case 'searching':
      return (
        <Section>
          <p className="tamb-similar-products__line" role="status">
            <KitSpinner size="sm" inheritColor />
            <KitText color="secondary">{say(text.searching)}</KitText>
          </p>
        </Section>
      );
    case 'failed':
      return (
        <Section>
          <p className="tamb-similar-products__line">
            <KitText color="secondary">{say(text.searchFailed)}</KitText>
            <Button size="sm" variant="ghost" onClick={retry}>
              {say(text.retry)}
            </Button>
          </p>
        </Section>
      );
    case 'found':
      return <FoundProducts products={state.found.products} {...shared} />;
  }
}

function FoundProducts({ products, productId, onOpenPick }: Shared & { products: readonly Product[] }) {
  const say = useTranslate();
  const picks = useMemo(
    () => picksOf({ products: [...products] }, `similar:${productId}/`),
    [products, productId],
  );
  if (picks.length === 0) return null;
  return (
    <Section>
      <ProductGrid
        label={say(text.similar)}
        products={picks.map(({ product }) => product)}
        onOpenProduct={({ id }) => {
          const pick = picks.find(({ product }) => product.id === id);
          if (pick) onOpenPick(pick);
        }}
      />
    </Section>
  );
}

const Section = ({ children }: { children: ReactNode }) => (
  <StageSection heading={useTranslate()(text.similar)}>{children}</StageSection>
);
