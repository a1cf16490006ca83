import { formatMoneyText } from '../../../card-formats/money/moneyText.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useHorizontalScroller } from '../../platform/behaviours/horizontalScroll.ts';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { LinkCard } from './LinkCard.tsx';
import { LINK_CARD_GAP_PX, type LinkItems, type PriceItem } from './linkItems.ts';
import { text } from './messages.ts';

export function PriceItemCard({ item: { url, title, currentPrice } }: { item: PriceItem }) {
  const { locale } = useTexts();
  const price = currentPrice && (
    <KitText level="label" weight="medium" numeric>
      {formatMoneyText(currentPrice, locale)}
    </KitText>
  );
  return (
    <div data-layout="card">
      <LinkCard
        url={url}
        previewUrl={url.split('#', 1)[0]}
        title={title}
        trailing={price}
        isTrailingPinned={Boolean(price)}
      />
    </div>
  );
}

export function PriceItemsCarousel({ items }: Pick<LinkItems, 'items'>) {
  const say = useTranslate();
  const { attach, edges, scroll } = useHorizontalScroller((strip) => strip.clientWidth * 0.8);
  const button = (edge: 'back' | 'forward') =>
    edges[edge] && (
      <span data-edge={edge} data-step>
        <IconButton
          icon={edge === 'back' ? 'chevron-left' : 'chevron-right'}
          aria-label={say(edge === 'back' ? text.back : text.seeMore)}
          variant="secondary"
          rounded
          onClick={() => scroll(edge === 'back' ? -1 : 1)}
        />
      </span>
    );
  return (
    <div className="tamb-link-items" data-layout="carousel">
      {button('back')}
      <ul ref={attach}>
        {items.map((item) => (
          <li key={item.url}>
            <PriceItemCard item={item} />
          </li>
        ))}
      </ul>
      {button('forward')}
    </div>
  );
}

export const LinkItemList = ({ items, layout }: Pick<LinkItems, 'items' | 'layout'>) =>
  layout === 'carousel' ? (
    <PriceItemsCarousel items={items} />
  ) : (
    <div className="tamb-link-items" style={{ gap: LINK_CARD_GAP_PX }}>
      {items.map((item) => (
        <PriceItemCard key={item.url} item={item} />
      ))}
    </div>
  );
