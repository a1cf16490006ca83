import { formatMoneyText } from '../../../card-formats/money/moneyText.ts';
import { type Order, siteOfOrder } from '../../../card-formats/orders/order.ts';
import type { OrderGift } from '../../../card-formats/orders/orderLines.ts';
import type { BulkPayment } from '../../../card-formats/orders/payment.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { formatFlightContactPhone } from '../../chat/cards/flights/contactPhone.ts';
import { fareNameOf, fareRuleLines } from '../../chat/cards/flights/fareTexts.ts';
import { CardSection } from '../../chat/cards/kit/CardFrame.tsx';
import { CardRows } from '../../chat/cards/kit/CardRows.tsx';
import { TravelOrderContact } from '../../chat/cards/travel/orderLines.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { dateText } from '../../platform/messages/dateTexts.ts';
import { Message } from '../../platform/messages/Message.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { ChargesList, priceLinesOf } from '../payments/ChargesList.tsx';
import { ItemRows } from '../payments/ItemRows.tsx';
import { text } from './messages.ts';
import './orders.css';
import { PriceCountdown } from './PriceCountdown.tsx';
import { OrderedFlightRow, StayRows } from './travelRows.tsx';

/** All that is ordered, and for whom. */
export function OrderContents({ order }: { order: Order }) {
  const { say } = useTexts();
  const { items, bulkPayments, flights, stay, gift, travelers, contact } = order;
  return (
    <>
      {bulkPayments && <BulkPaymentRows payments={bulkPayments} />}
      {items.length > 0 && !flights && !stay && <ItemRows items={items} />}
      {flights && (
        <CardRows>
          {flights.map((flight, index) => (
            <OrderedFlightRow key={`${index}/${flight.flightNumber}`} flight={flight} />
          ))}
        </CardRows>
      )}
      {flights && <FareSection order={order} />}
      {stay && <StayRows stay={stay} />}
      {gift && <GiftSection gift={gift} />}
      {(travelers || contact) && (
        <CardSection>
          {travelers && (
            <KitText as="p">
              {say(stay ? text.guests : text.travelers, { names: travelers.map(visibleLineOf).join(', ') })}
            </KitText>
          )}
          {contact && (
            <TravelOrderContact
              label={say(text.contact)}
              email={contact.email}
              phone={formatFlightContactPhone(contact.phone)}
            />
          )}
        </CardSection>
      )}
    </>
  );
}

export function OrderTotals({ order }: { order: Order }) {
  const { total, promo } = order;
  const { say, locale } = useTexts();
  if (!total) return null;
  return (
    <>
      <ChargesList charges={priceLinesOf(order)} total={total} />
      {promo && (
        <KitText as="p" level="label" color="tertiary" className="tamb-order__note">
          {promo.outcome === 'applied'
            ? say(promo.code ? text.promoApplied : text.promoSaved, {
                code: promo.code ?? '',
                saved: formatMoneyText(promo.saved, locale),
              })
            : say(text.promoFailed)}
          {promo.note && ` ${visibleLineOf(promo.note)}`}
        </KitText>
      )}
    </>
  );
}

function BulkPaymentRows({ payments }: { payments: readonly BulkPayment[] }) {
  const { locale } = useTexts();
  return (
    <ul className="tamb-checkout__items">
      {payments.map(({ payee, memo, amount, site }, index) => (
        <li key={index}>
          <span className="tamb-checkout__words">
            <KitText>
              <bdi>{visibleLineOf(payee)}</bdi>
            </KitText>
            <KitText level="label" color="tertiary" dir="ltr">
              {siteOfOrder({ merchant: { name: payee, url: site } }) || visibleLineOf(site)}
            </KitText>
            {memo && (
              <KitText level="label" color="tertiary">
                {visibleLineOf(memo)}
              </KitText>
            )}
          </span>
          <KitText numeric>{formatMoneyText(amount, locale)}</KitText>
        </li>
      ))}
    </ul>
  );
}

function GiftSection({ gift }: { gift: OrderGift }) {
  const { say, locale } = useTexts();
  const { recipientName, message, giftReceipt, deliverBy, arrivesBy } = gift;
  const dayOf = (date: string) => dateText(Date.parse(date), 'weekdayAndDay', locale, 'UTC');
  const isLate = deliverBy && arrivesBy && arrivesBy > deliverBy;
  return (
    <CardSection data-order-gift>
      <KitText as="h4" weight="medium">
        {say(text.giftFor, { name: visibleLineOf(recipientName) })}
      </KitText>
      {message && (
        <KitText as="p" color="secondary">
          {visibleLineOf(message)}
        </KitText>
      )}
      <KitText as="p" color="secondary">
        {say(giftReceipt ? text.giftReceipt : text.noGiftReceipt)}
      </KitText>
      {arrivesBy && (
        <KitText as="p" color={isLate ? 'yellow' : 'secondary'}>
          {deliverBy
            ? say(isLate ? text.giftLate : text.giftOnTime, {
                arrives: dayOf(arrivesBy),
                deliverBy: dayOf(deliverBy),
              })
            : say(text.giftArrives, { arrives: dayOf(arrivesBy) })}
        </KitText>
      )}
      {deliverBy && !arrivesBy && (
        <KitText as="p" color="tertiary">
          {say(text.giftWanted, { deliverBy: dayOf(deliverBy) })}
        </KitText>
      )}
    </CardSection>
  );
}

function FareSection({ order }: { order: Order }) {
  const texts = useTexts();
  const { say } = texts;
  const nowMs = useNowMs();
  const { fare, priceExpiresAtMs, flights = [] } = order;
  const cabin = fare && fareNameOf({ ...fare, name: undefined }, texts);
  const isNamed =
    fare?.name && fare.name.toLocaleLowerCase(texts.locale) !== cabin?.toLocaleLowerCase(texts.locale);
  // Airlines may seat passengers with a basic fare apart.
  const mayPartChild =
    /\bbasic\b/i.test(fare?.name ?? '') && fare?.bags.some(({ passengerType }) => passengerType === 'child');
  return (
    <>
      {(fare || priceExpiresAtMs) && (
        <CardSection data-flight-order-fare>
          {fare && (
            <KitText level="label" color="tertiary">
              {say(text.fare)}
            </KitText>
          )}
          {fare && (
            <KitText weight="medium">
              {isNamed ? `${visibleLineOf(fare.name ?? '')} · ${cabin}` : cabin}
            </KitText>
          )}
          {fare &&
            fareRuleLines(fare, undefined, texts).map((line) => (
              <KitText key={line} level="label" color="tertiary">
                {line}
              </KitText>
            ))}
          {priceExpiresAtMs && (
            <PriceCountdown
              expiresAtMs={priceExpiresAtMs}
              nowMs={nowMs}
              goodForText={(minutes) => say(text.priceHolds, { minutes })}
              expiredText={say(text.priceExpired)}
            />
          )}
        </CardSection>
      )}
      {flights.length > 0 && (
        <CardSection data-flight-order-extras>
          <KitText as="p" level="label" color="secondary" className="tamb-order__step">
            <Icon name="info" size="sm" aria-hidden />{' '}
            <span>
              <Message
                id={text.extras}
                values={{ site: siteOfOrder(order) }}
                components={{
                  0: <b className="tamb-order__mark" />,
                  1: <bdi className="tamb-order__mark" />,
                }}
              />
            </span>
          </KitText>
          {mayPartChild && (
            <KitText
              as="p"
              level="label"
              color="yellow"
              className="tamb-order__step"
              data-flight-order-seating
            >
              <Icon name="warning" size="sm" aria-hidden /> {say(text.seating)}
            </KitText>
          )}
        </CardSection>
      )}
    </>
  );
}
