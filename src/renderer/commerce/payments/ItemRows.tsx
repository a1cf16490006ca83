import { formatMoneyText } from '../../../card-formats/money/moneyText.ts';
import type { OrderItem } from '../../../card-formats/orders/orderLines.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { CardPicture } from '../../chat/cards/kit/CardPicture.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import './payments.css';

/** Each item with its price. What is paid for is never cut off. */
export function ItemRows({ items }: { items: readonly OrderItem[] }) {
  const { say, locale } = useTexts();
  return (
    <ul className="tamb-checkout__items">
      {items.map(({ title, detail, quantity = 1, amount, imageUrl }, index) => (
        <li key={`${index}/${title}`}>
          <CardPicture url={imageUrl} icon="package" />
          <span className="tamb-checkout__words">
            <KitText>
              <bdi>{visibleLineOf(title)}</bdi>
            </KitText>
            <KitText level="label" color="tertiary">
              {[detail && visibleLineOf(detail), quantity > 1 && say(text.quantity, { quantity })]
                .filter(Boolean)
                .join(' · ')}
            </KitText>
          </span>
          <KitText numeric>{formatMoneyText(amount, locale)}</KitText>
        </li>
      ))}
    </ul>
  );
}

const MOST_THUMBNAILS = 4;

/** The first pictures, each lying a little under the one before it. */
export const ThumbnailStack = ({ items }: { items: readonly Pick<OrderItem, 'imageUrl'>[] }) => (
  <span className="tamb-thumbnail-stack" aria-hidden>
    {items.slice(0, MOST_THUMBNAILS).map(({ imageUrl }, index, shown) => (
      <span key={index} style={{ zIndex: shown.length - index }}>
        <CardPicture url={imageUrl} size="tile" icon="package" />
      </span>
    ))}
  </span>
);
