import type { Order } from '../../../card-formats/orders/order.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { CardFrame, CardSection } from '../../chat/cards/kit/CardFrame.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { ProgressRingGlyph } from '../../platform/ui-kit/status/ProgressRing.tsx';
import { ThumbnailStack } from '../payments/ItemRows.tsx';
import { text } from './messages.ts';
import './orders.css';
import { OrderHeader } from './OrderHeader.tsx';
import { StaySteps } from './travelRows.tsx';

/** A paid order of which the merchant hasn't been heard yet. */
export function OrderProgress({ order }: { order: Order }) {
  const say = useTranslate();
  const { merchant, items, flights, stay } = order;
  const name = visibleLineOf(merchant.name);
  return (
    <CardFrame label={say(text.order, { merchant: name })} className="tamb-checkout">
      <OrderHeader order={order} trailing={items.length > 0 && <ThumbnailStack items={items} />} />
      {stay ? (
        <StaySteps stay={stay} isUnconfirmed={false} />
      ) : (
        <CardSection role="status" data-flight-order-submitted={flights ? '' : undefined}>
          <KitText className="tamb-order__step">
            <Icon name="check" size="sm" color="green" aria-hidden /> {say(text.submitted)}
          </KitText>
          <KitText className="tamb-order__step" color="secondary">
            <ProgressRingGlyph indeterminate size="xs" /> {say(text.awaiting, { merchant: name })}
          </KitText>
        </CardSection>
      )}
    </CardFrame>
  );
}
