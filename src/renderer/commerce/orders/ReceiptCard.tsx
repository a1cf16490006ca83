import { formatMoneyText } from '../../../card-formats/money/moneyText.ts';
import type { Order } from '../../../card-formats/orders/order.ts';
import { formatFlightContactPhone } from '../../chat/cards/flights/contactPhone.ts';
import { CardFooter, CardFrame, CardHeader, CardSection } from '../../chat/cards/kit/CardFrame.tsx';
import { CardLinkButton } from '../../chat/cards/kit/CardLinkButton.tsx';
import { type CardStatus, CardStatusBadge } from '../../chat/cards/kit/CardParts.tsx';
import { CardPicture } from '../../chat/cards/kit/CardPicture.tsx';
import { CardRow, CardRows } from '../../chat/cards/kit/CardRows.tsx';
import { PriceBreakdown } from '../../chat/cards/kit/PriceBreakdown.tsx';
import { lineItemSummaryOf } from '../../chat/cards/receipts/lineItems.ts';
import { receiptHeadlineOf } from '../../chat/cards/receipts/receiptHeadline.ts';
import type { Receipt } from '../../chat/cards/receipts/receipts.ts';
import {
  type ReceiptStatus,
  receiptOrderOf,
  receiptStatusOf,
} from '../../chat/cards/receipts/receiptStatus.ts';
import { TravelOrderContact } from '../../chat/cards/travel/orderLines.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { PaymentMethodItem } from '../payments/PaymentMethodItem.tsx';
import { FlightPayFallback } from './FlightPayFallback.tsx';
import { text } from './messages.ts';
import { OrderedFlightRow, StayRows } from './travelRows.tsx';

const BADGES: Record<ReceiptStatus['kind'], CardStatus['kind']> = {
  placed: 'success',
  unconfirmed: 'warning',
  failed: 'danger',
  cancelled: 'muted',
};

/** How an order has ended. `chat/cards/receipts/receiptHeights.ts` follows its parts. */
// LATER(commerce): the order checkout card in its settled state.
export function ReceiptCard({ receipt }: { receipt: Receipt }) {
  const texts = useTexts();
  const { say } = texts;
  const status = receiptStatusOf(receipt);
  const order = receiptOrderOf(receipt);
  const { merchant, payment } = order;
  const isPlaced = status.kind === 'placed';
  return (
    <CardFrame label={say(text.receipt, { merchant: merchant.name })}>
      <CardHeader
        leading={<CardPicture url={merchant.logoUrl} size="tile" icon="receipt" />}
        title={merchant.name}
        meta={isPlaced && payment && payment.method !== 'none' && <PaymentMethodItem payment={payment} />}
        trailing={<CardStatusBadge status={{ kind: BADGES[status.kind], label: say(text[status.kind]) }} />}
      />
      <CardSection>
        <KitText as="p" weight="medium">
          {receiptHeadlineOf(status, texts)}
        </KitText>
        {status.kind === 'unconfirmed' && (
          <KitText as="p" level="body2" color="secondary">
            {say(text.mayBeCharged)}
          </KitText>
        )}
      </CardSection>
      {'settled' in status && <ReceiptBody order={order} isPlaced={isPlaced} />}
      {status.kind === 'failed' && order.flights && <FlightPayFallback flights={order.flights} />}
    </CardFrame>
  );
}

function ReceiptBody({ order, isPlaced }: { order: Order; isPlaced: boolean }) {
  const { say, locale } = useTexts();
  const { total, contact, manageUrl } = order;
  const minor = lineItemSummaryOf(order)?.subtotalCents;
  const currency = order.items[0]?.amount.currency ?? '';
  const lines = [
    ...(minor == null ? [] : [{ label: say(text.subtotal), amount: { minor, currency } }]),
    ...order.charges,
  ];
  return (
    <>
      <OrderedRows order={order} isPlaced={isPlaced} />
      {total && (
        <CardSection>
          <PriceBreakdown
            showRows
            breakdown={{
              rows: lines.map(({ label, amount }) => ({ label, amount: formatMoneyText(amount, locale) })),
              total: { label: say(text.total), amount: formatMoneyText(total, locale) },
              note: say(isPlaced ? text.charged : text.payable, { merchant: order.merchant.name }),
            }}
          />
        </CardSection>
      )}
      {contact && (
        <CardSection>
          <TravelOrderContact
            label={say(text.contact)}
            email={contact.email}
            phone={formatFlightContactPhone(contact.phone)}
          />
        </CardSection>
      )}
      {manageUrl && (
        <CardFooter>
          <CardLinkButton url={manageUrl}>{say(text.manage)}</CardLinkButton>
        </CardFooter>
      )}
    </>
  );
}

function OrderedRows({ order, isPlaced }: { order: Order; isPlaced: boolean }) {
  const { say, locale } = useTexts();
  const contents = lineItemSummaryOf(order)?.contents;
  if (order.stay) return <StayRows stay={order.stay} isPlaced={isPlaced} />;
  if (!contents) return null;
  return (
    <CardRows>
      {contents.kind === 'flights'
        ? contents.legs.map((flight, index) => (
            <OrderedFlightRow key={`${index}/${flight.flightNumber}`} flight={flight} />
          ))
        : contents.items.map(({ title, detail, quantity = 1, amount, imageUrl }, index) => (
            <CardRow
              key={`${index}/${title}`}
              leading={<CardPicture url={imageUrl} size="tile" icon="package" />}
              title={title}
              lines={[[detail, quantity > 1 && say(text.quantity, { quantity })].filter(Boolean).join(' · ')]}
              value={formatMoneyText(amount, locale)}
            />
          ))}
    </CardRows>
  );
}
