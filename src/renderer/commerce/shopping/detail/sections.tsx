import type { Product } from '../../../../card-formats/shopping/product.ts';
import { RatingStars } from '../../../chat/cards/products/ProductParts.tsx';
import { useLinkOpener } from '../../../client/links/linkOpener.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { StageSection } from '../../stage-parts/StageSection.tsx';
import { text } from './messages.ts';

/** Other shops that have the product. */
export function OtherShopsNote({ names }: { names: readonly string[] }) {
  const { say, locale } = useTexts();
  if (names.length === 0) return null;
  return (
    <KitText as="p" level="label" color="secondary">
      {say(text.alsoAt, { list: new Intl.ListFormat(locale).format(names) })}
    </KitText>
  );
}

/** All that explains a product. What isn't known has no section. */
export function ProductSections({ product }: { product: Product }) {
  const say = useTranslate();
  const { reasons = [], specs = [], about, links = [] } = product;
  return (
    <>
      {reasons.length > 0 && (
        <StageSection heading={say(text.reasons)}>
          <ul className="tamb-product-reasons">
            {reasons.map(({ tone, title, detail }) => (
              <li key={title}>
                <Icon
                  name={tone === 'good' ? 'check-circle' : 'exclamation-triangle'}
                  color={tone === 'good' ? 'green' : 'yellow'}
                  aria-hidden
                />
                <KitText weight="medium" dir="auto">
                  {title}
                </KitText>
                {detail && (
                  <KitText level="label" color="secondary" dir="auto">
                    {detail}
                  </KitText>
                )}
              </li>
            ))}
          </ul>
        </StageSection>
      )}
      <Reviews product={product} />
      {specs.length > 0 && (
        <StageSection heading={say(text.details)}>
          <dl className="tamb-product-specs">
            {specs.map(({ label, value, detail }) => (
              <div key={label}>
                <KitText as="dt" color="secondary" dir="auto">
                  {label}
                </KitText>
                <dd>
                  <bdi>{value}</bdi>
                  {detail && (
                    <KitText as="p" level="label" color="secondary" dir="auto">
                      {detail}
                    </KitText>
                  )}
                </dd>
              </div>
            ))}
          </dl>
        </StageSection>
      )}
      {about && (
        <StageSection heading={say(text.about)}>
          <KitText as="p" dir="auto">
            {about}
          </KitText>
        </StageSection>
      )}
      {links.length > 0 && <Links links={links} />}
    </>
  );
}

function Reviews({ product: { reviewSummary, rating } }: { product: Product }) {
  const say = useTranslate();
  if (!reviewSummary) return null;
  return (
    <StageSection
      heading={say(text.reviews)}
      aside={
        rating && (
          <KitText color="secondary">
            <RatingStars rating={{ score: rating.value, count: rating.count }} />
          </KitText>
        )
      }
    >
      <KitText as="p" dir="auto">
        {reviewSummary}
      </KitText>
      {rating?.source && (
        <KitText level="label" color="secondary">
          {say(text.reviewsFrom, { source: rating.source })}
        </KitText>
      )}
    </StageSection>
  );
}

function Links({ links }: Required<Pick<Product, 'links'>>) {
  const say = useTranslate();
  const openLink = useLinkOpener();
  return (
    <StageSection heading={say(text.links)}>
      <div className="tamb-buy-area">
        {links.map(({ label, url }) => (
          <Button key={url} size="sm" trailingIcon="link-external" title={url} onClick={() => openLink(url)}>
            <bdi>{label}</bdi>
          </Button>
        ))}
      </div>
    </StageSection>
  );
}
