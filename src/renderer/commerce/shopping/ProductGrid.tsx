import { useRef } from 'react';
import type { ProductView } from '../../chat/cards/shopping/shoppingFacts.ts';
import { ProductHeroCard } from '../../chat/cards/products/ProductCards.tsx';
import './shoppingStage.css';

interface ProductGridProps {
  label: string;
  products: readonly ProductView[];
  /** Has the focus when the grid appears, and only then. */
  focusProductId?: string | undefined;
  onOpenProduct(product: ProductView): void;
}

export function ProductGrid({ label, products, focusProductId, onOpenProduct }: ProductGridProps) {
  const hasFocused = useRef(false);
  const attach = (grid: HTMLUListElement | null) => {
    if (!grid || focusProductId === undefined || hasFocused.current) return;
    hasFocused.current = true;
    const index = products.findIndex(({ id }) => id === focusProductId);
    grid.children[index]?.querySelector<HTMLElement>('button:not([data-step])')?.focus();
  };
  return (
    <ul ref={attach} className="tamb-product-grid" aria-label={label}>
      {products.map((product) => (
        <li key={product.id}>
          <ProductHeroCard product={product} size="carousel" onOpen={() => onOpenProduct(product)} />
        </li>
      ))}
    </ul>
  );
}
