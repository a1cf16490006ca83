import type { Order } from '../../../card-formats/orders/order.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { orderFlightSiteLinkOf } from '../../chat/cards/flights/booking/airlineSites.ts';
import { CardFrame, CardSection } from '../../chat/cards/kit/CardFrame.tsx';
import { CardPicture } from '../../chat/cards/kit/CardPicture.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { ProgressRingGlyph } from '../../platform/ui-kit/status/ProgressRing.tsx';
import { ThumbnailStack } from '../payments/ItemRows.tsx';
import { text } from './messages.ts';
import './orders.css';
import { OrderHeader } from './OrderHeader.tsx';
import { StaySteps } from './travelRows.tsx';

/** A paid order that hasn't been confirmed yet. */
export function OrderProgress({ order }: { order: Order }) {
  const say = useTranslate();
  const { merchant, items, flights, stay } = order;
  const name = visibleLineOf(stay?.hotel.name ?? merchant.name);
  // Flights may have been bought from a travel site, but their airline confirms them.
  const confirmer = flights ? orderFlightSiteLinkOf(flights)?.site : name;
  return (
    <CardFrame label={say(text.order, { merchant: name })} className="tamb-checkout">
      {stay ? (
        <>
          <header className="tamb-checkout__head">
            <CardPicture url={stay.hotel.photo} size="tile" icon="building" />
            <KitText as="h3" level="heading3">
              <bdi>{name}</bdi>
            </KitText>
          </header>
          <StaySteps stay={stay} isUnconfirmed={false} />
        </>
      ) : (
        <>
          <OrderHeader
            order={order}
            // The items of a flight are fares, which have no pictures.
            trailing={items.length > 0 && !flights && <ThumbnailStack items={items} />}
          />
          <CardSection role="status" data-flight-order-submitted={flights ? '' : undefined}>
            <KitText className="tamb-order__step">
              <Icon name="check" size="sm" color="green" aria-hidden /> {say(text.submitted)}
            </KitText>
            <KitText className="tamb-order__step" color="secondary">
              <ProgressRingGlyph indeterminate size="xs" />{' '}
              {confirmer ? say(text.awaiting, { merchant: confirmer }) : say(text.awaitingAirline)}
            </KitText>
          </CardSection>
        </>
      )}
    </CardFrame>
  );
}
