import { useEffect, useEffectEvent, useRef } from 'react';
import { useReadingFocus } from '../../platform/behaviours/useReadingFocus.ts';
import { ProductGrid, type ProductGridProps } from './ProductGrid.tsx';

interface ProductGalleryProps extends Omit<ProductGridProps, 'ref'> {
  /** Has the focus when the gallery appears, and only then. */
  focusProductId?: string | undefined;
}

/** The products that a stage was opened for. */
export function ProductGallery({ focusProductId, ...props }: ProductGalleryProps) {
  const grid = useRef<HTMLUListElement>(null);
  const focusProduct = useEffectEvent(() => {
    const index = props.products.findIndex(({ id }) => id === focusProductId);
    grid.current?.children[index]?.querySelector<HTMLElement>('button:not([data-step])')?.focus();
  });
  useEffect(() => focusProduct(), []);
  useReadingFocus(grid);
  return <ProductGrid ref={grid} {...props} />;
}
