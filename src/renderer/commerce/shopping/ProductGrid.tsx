import { useEffect, useEffectEvent, useRef } from 'react';
import type { ProductView } from '../../chat/cards/shopping/shoppingFacts.ts';
import { ProductHeroCard } from '../../chat/cards/products/ProductCards.tsx';
import { useReadingFocus } from '../../platform/behaviours/useReadingFocus.ts';
import './shoppingStage.css';

interface ProductGridProps {
  label: string;
  products: readonly ProductView[];
  /** Has the focus when the grid appears, and only then. */
  focusProductId?: string | undefined;
  onOpenProduct(product: ProductView): void;
}

export function ProductGrid({ label, products, focusProductId, onOpenProduct }: ProductGridProps) {
  const grid = useRef<HTMLUListElement>(null);
  const focusProduct = useEffectEvent(() => {
    const index = products.findIndex(({ id }) => id === focusProductId);
    grid.current?.children[index]?.querySelector<HTMLElement>('button:not([data-step])')?.focus();
  });
  useEffect(() => focusProduct(), []);
  useReadingFocus(grid);
  return (
    <ul ref={grid} className="tamb-product-grid" aria-label={label} tabIndex={-1}>
      {products.map((product) => (
        <li key={product.id}>
          <ProductHeroCard product={product} size="carousel" onOpen={() => onOpenProduct(product)} />
        </li>
      ))}
    </ul>
  );
}
