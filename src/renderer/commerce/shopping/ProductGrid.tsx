import type { Ref } from 'react';
import type { ProductView } from '../../chat/cards/shopping/shoppingFacts.ts';
import { ProductHeroCard } from '../../chat/cards/products/ProductCards.tsx';
import './shoppingStage.css';

export interface ProductGridProps {
  ref?: Ref<HTMLUListElement>;
  label: string;
  products: readonly ProductView[];
  onOpenProduct(product: ProductView): void;
}

export const ProductGrid = ({ ref, label, products, onOpenProduct }: ProductGridProps) => (
  <ul ref={ref} className="tamb-product-grid" aria-label={label} tabIndex={-1}>
    {products.map((product) => (
      <li key={product.id}>
        <ProductHeroCard product={product} size="carousel" onOpen={() => onOpenProduct(product)} />
      </li>
    ))}
  </ul>
);
