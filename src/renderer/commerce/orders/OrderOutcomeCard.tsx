import { formatMoneyText } from '../../../card-formats/money/moneyText.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { formatFlightContactPhone } from '../../chat/cards/flights/contactPhone.ts';
import { CardFooter, CardFrame, CardSection } from '../../chat/cards/kit/CardFrame.tsx';
import { CardLinkButton } from '../../chat/cards/kit/CardLinkButton.tsx';
import { type CardStatus, CardStatusBadge } from '../../chat/cards/kit/CardParts.tsx';
import { CardRows } from '../../chat/cards/kit/CardRows.tsx';
import { receiptHeadlineOf } from '../../chat/cards/order-outcomes/receiptHeadline.ts';
import type { Receipt } from '../../chat/cards/order-outcomes/receipts.ts';
import {
  type ReceiptStatus,
  receiptOrderOf,
  receiptStatusOf,
} from '../../chat/cards/order-outcomes/receiptStatus.ts';
import { TravelOrderContact } from '../../chat/cards/travel/orderLines.tsx';
import { SupportContactText } from '../../chat/entry-views/pieces/SupportContactText.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { chargeLinesOf, DetailLines, priceLinesOf } from '../payments/ChargesList.tsx';
import { ItemRows } from '../payments/ItemRows.tsx';
import { AmountWithPayment } from './AmountWithPayment.tsx';
import { FlightPayFallback } from './FlightPayFallback.tsx';
import { text } from './messages.ts';
import { OrderHeader } from './OrderHeader.tsx';
import { OrderedFlightRow, StayRows, StaySteps } from './travelRows.tsx';

const BADGES: Record<ReceiptStatus['kind'], CardStatus['kind']> = {
  placed: 'success',
  unconfirmed: 'warning',
  failed: 'danger',
  cancelled: 'muted',
};

/** These fail before the merchant charges anything. After any other failure, money may be held. */
const UNCHARGED = ['card_declined', 'price_changed', 'unavailable'];

/** How an order has ended. `chat/cards/order-outcomes/orderCardHeights.ts` follows its parts. */
export function OrderOutcomeCard({ receipt }: { receipt: Receipt }) {
  const texts = useTexts();
  const { say } = texts;
  const status = receiptStatusOf(receipt);
  const order = receiptOrderOf(receipt);
  const merchant = visibleLineOf(order.merchant.name);
  return (
    <CardFrame label={say(text.receipt, { merchant })} className="tamb-checkout">
      <OrderHeader
        order={order}
        trailing={<CardStatusBadge status={{ kind: BADGES[status.kind], label: say(text[status.kind]) }} />}
      />
      {status.kind !== 'placed' && (
        <CardSection>
          <KitText as="p" weight="medium">
            {receiptHeadlineOf(status, texts)}
          </KitText>
          <KitText as="p" level="body2" color="secondary">
            <EndNote {...{ status, merchant }} isCharged={receipt.purchase.outcome !== 'failed'} />
          </KitText>
        </CardSection>
      )}
      {'settled' in status && <ReceiptBody {...{ order, status }} />}
      {status.kind === 'failed' && order.flights && <FlightPayFallback flights={order.flights} />}
    </CardFrame>
  );
}

interface EndNoteProps {
  status: ReceiptStatus;
  merchant: string;
  isCharged: boolean;
}

function EndNote({ status, merchant, isCharged }: EndNoteProps) {
  const { say } = useTexts();
  if (status.kind === 'cancelled')
    return say(isCharged ? text.cancelledYetCharged : text.cancelledNote, { merchant });
  if (status.kind !== 'failed') return say(text.mayBeCharged);
  return UNCHARGED.includes(status.failure ?? '') ? say(text.nothingCharged) : <SupportContactText />;
}

function ReceiptBody({
  order,
  status,
}: {
  order: ReturnType<typeof receiptOrderOf>;
  status: Extract<ReceiptStatus, { settled: unknown }>;
}) {
  const { say, locale } = useTexts();
  const { items, flights, stay, total, payment, contact, manageUrl } = order;
  const isPlaced = status.kind === 'placed';
  const amount = total && formatMoneyText(total, locale);
  const paid =
    amount && payment && payment.method !== 'none' ? <AmountWithPayment {...{ amount, payment }} /> : amount;
  return (
    <>
      {items.length > 0 && !flights && !stay && <ItemRows items={items} />}
      {flights && (
        <CardRows>
          {flights.map((flight, index) => (
            <OrderedFlightRow key={`${index}/${flight.flightNumber}`} flight={flight} />
          ))}
        </CardRows>
      )}
      {stay && (isPlaced ? <StayRows stay={stay} /> : <StaySteps stay={stay} isUnconfirmed />)}
      <DetailLines
        lines={[
          ...chargeLinesOf(priceLinesOf(order), locale),
          ...(status.orderNumber
            ? [{ label: say(text.orderNumber), value: <bdi>{status.orderNumber}</bdi> }]
            : []),
          ...(paid ? [{ label: say(isPlaced ? text.paid : text.payable), value: paid }] : []),
        ]}
      />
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
