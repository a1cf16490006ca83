import { useState } from 'react';
import { formatMoneyText } from '../../../../card-formats/money/moneyText.ts';
import { KitRoundIconButton } from '../../../platform/app-kit/buttons/KitRoundIconButton.tsx';
import { ratingText } from '../../../platform/messages/dateTexts.ts';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { ProductPicture, ProductRating, ProductView } from '../shopping/shoppingFacts.ts';
import { text } from './messages.ts';
import { ProductPhoto } from './ProductImage.tsx';
import { StoreLogo, type StoreLogoProps } from './StoreParts.tsx';

export const StoreName = ({ store, size }: StoreLogoProps) => (
  <span className="tamb-product-store">
    <StoreLogo {...{ store, size }} />
    <bdi>{store.name}</bdi>
  </span>
);

function CompactRating({ rating }: { rating: ProductRating }) {
  const { say, locale } = useTexts();
  const score = ratingText(rating.score, locale);
  return <span role="img" aria-label={say(text.rated, { score })}>{`★ ${score}`}</span>;
}

export function RatingStars({ rating }: { rating: ProductRating }) {
  const { say, locale } = useTexts();
  const [score, { count }] = [ratingText(rating.score, locale), rating];
  const label = count === undefined ? say(text.rated, { score }) : say(text.ratedBy, { score, count });
  return (
    <span className="tamb-product-rating" role="img" aria-label={label}>
      <Icon name="star" variant="filled" size={11} />
      {score}
      {count !== undefined && ` (${count.toLocaleString(locale)})`}
    </span>
  );
}

export function ProductPrice({
  product: { price, listPrice },
}: {
  product: Pick<ProductView, 'price' | 'listPrice'>;
}) {
  const { locale } = useTexts();
  const isOnSale = listPrice?.currency === price.currency && listPrice.amount > price.amount;
  return (
    <span className="tamb-product-price">
      <bdi>{formatMoneyText(price, locale)}</bdi>
      {isOnSale && (
        <>
          {' '}
          <s>
            <bdi>{formatMoneyText(listPrice, locale)}</bdi>
          </s>
        </>
      )}
    </span>
  );
}

export function ProductPriceLine({ product }: { product: ProductView }) {
  const { note, rating } = product;
  return (
    <span className="tamb-product-price-line">
      <ProductPrice product={product} />
      {(note || rating) && ' · '}
      {note ? <bdi>{note}</bdi> : rating && <CompactRating rating={rating} />}
    </span>
  );
}

/** One picture at a time; the arrows go round. */
export function ProductMedia({ images, isHero }: { images: readonly ProductPicture[]; isHero: boolean }) {
  const say = useTranslate();
  const [steps, setSteps] = useState(0);
  const shown = images.at(steps % images.length);
  return (
    <>
      <ProductPhoto image={shown} isHero={isHero} />
      {images.length > 1 && (
        <>
          <span className="tamb-product-media__dots" aria-hidden>
            {images.map((image) => (
              <i key={image.url} data-shown={image === shown || undefined} />
            ))}
          </span>
          <KitRoundIconButton
            data-step="back"
            icon="chevron-left"
            size="compact"
            aria-label={say(text.previousPhoto)}
            onClick={() => setSteps(steps - 1)}
          />
          <KitRoundIconButton
            data-step="forward"
            icon="chevron-right"
            size="compact"
            aria-label={say(text.nextPhoto)}
            onClick={() => setSteps(steps + 1)}
          />
        </>
      )}
    </>
  );
}
