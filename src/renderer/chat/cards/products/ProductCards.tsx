import type { ReactNode } from 'react';
import { KitMediaCard } from '../../../platform/app-kit/rows/KitMediaCard.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import type { ProductView } from '../shopping/shoppingFacts.ts';
import { CardCarousel } from '../kit/CardCarousel.tsx';
import { CardRow } from '../kit/CardRows.tsx';
import { ProductPhoto } from './ProductImage.tsx';
import { ProductMedia, ProductPrice, ProductPriceLine, RatingStars, StoreName } from './ProductParts.tsx';

interface ProductHeroCardProps {
  product: ProductView;
  size?: 'hero' | 'carousel';
  actions?: ReactNode;
  onOpen(invoker: HTMLElement): void;
}

export const ProductHeroCard = ({ product, size = 'hero', actions, onOpen }: ProductHeroCardProps) => (
  <div className="tamb-product-card" data-size={size}>
    <KitMediaCard
      size={size === 'hero' ? 'sm' : 'lg'}
      title={<bdi>{product.title}</bdi>}
      source={<StoreName store={product.store} />}
      description={<ProductPriceLine product={product} />}
      media={
        <div className="tamb-product-media" data-product-id={product.id}>
          <ProductMedia images={product.images} isHero={size === 'hero'} />
          {product.badge && (
            <KitText className="tamb-product-media__badge" level="label" weight="semibold" truncate>
              {product.badge}
            </KitText>
          )}
        </div>
      }
      {...{ actions, onOpen }}
    />
  </div>
);

interface ProductCarouselProps {
  label: string;
  products: readonly ProductView[];
  onOpenProduct(product: ProductView, invoker: HTMLElement): void;
}

export const ProductCarousel = ({ label, products, onOpenProduct }: ProductCarouselProps) => (
  <CardCarousel label={label} tileWidthPx={184}>
    {products.map((product) => (
      <li key={product.id}>
        <ProductHeroCard
          product={product}
          size="carousel"
          onOpen={(invoker) => onOpenProduct(product, invoker)}
        />
      </li>
    ))}
  </CardCarousel>
);

export const ProductRow = ({
  product,
  onOpen,
}: {
  product: ProductView;
  onOpen(invoker: HTMLElement): void;
}) => (
  <CardRow
    leading={
      <span className="tamb-product-thumbnail" data-product-id={product.id} aria-hidden>
        <ProductPhoto image={product.images[0]} />
      </span>
    }
    title={product.title}
    lines={[
      <>
        <bdi>{product.store.name}</bdi>
        {product.rating && ' · '}
        {product.rating && <RatingStars rating={product.rating} />}
      </>,
      product.note,
    ]}
    value={<ProductPrice product={product} />}
    valueNote={product.badge}
    onPress={({ currentTarget }) => onOpen(currentTarget)}
  />
);
