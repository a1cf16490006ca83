import type { ReactNode } from 'react';
import { formatMoneyText } from '../../../card-formats/money/moneyText.ts';
import { type ReadOrder, siteOfOrder } from '../../../card-formats/orders/order.ts';
import { orderAnswerChoiceOf } from '../../../card-formats/orders/orderAnswer.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { SettledLine, type SettledOutcome } from '../../chat/answers/SettledLine.tsx';
import type { WidgetAnswer } from '../../chat/answers/useWidgetAnswer.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { CardFrame } from '../../chat/cards/kit/CardFrame.tsx';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { DetailLines } from '../payments/ChargesList.tsx';
import { PaymentDisplay } from '../payments/PaymentMethodItem.tsx';
import { CheckoutForm } from './CheckoutForm.tsx';
import { text } from './messages.ts';
import type { OrderCardStatus } from './orderCardStatus.ts';
import './orders.css';
import { OrderContents, OrderTotals } from './OrderContents.tsx';
import { OrderHeader } from './OrderHeader.tsx';
import { OrderProgress } from './OrderProgress.tsx';

interface OrderCheckoutCardProps {
  entry: SendMessageEntry;
  order: ReadOrder;
  status: OrderCardStatus;
  answer: WidgetAnswer;
  /** A purchase was reported although the user had cancelled. */
  isChargedAnyway: boolean;
  /** `value` is the text that the Bot gets. */
  onAnswer(value: string): void;
}

export function OrderCheckoutCard(props: OrderCheckoutCardProps) {
  const { entry, order, status, answer, isChargedAnyway, onAnswer } = props;
  const { say, locale } = useTexts();
  const { viewer } = useTranscriptInteractions();
  const total = order.total && formatMoneyText(order.total, locale);
  const merchant = visibleLineOf(order.merchant.name);
  const closed = (outcome: SettledOutcome, label: string) => (
    <div className="tamb-checkout-note">
      <SettledLine outcome={outcome} label={label}>
        <OrderOverview {...{ entry, order }} />
      </SettledLine>
    </div>
  );
  switch (status.kind) {
    case 'ready':
      return <CheckoutForm {...{ entry, order, answer, onAnswer }} />;
    case 'readonly':
      return (
        <OrderOverview {...{ entry, order }}>
          <p className="tamb-order__note">
            {say(viewer?.viewerIsOwner === false ? text.ownerPays : text.notHere)}
          </p>
        </OrderOverview>
      );
    case 'ordering':
      if (status.isSettledBelow)
        return closed('granted', say(text.approved, { total: total ?? '', merchant }));
      return <OrderProgress order={order} />;
    case 'cancelled':
      return closed(
        'refused',
        say(isChargedAnyway ? text.cancelledYetCharged : text.cancelledNote, { merchant }),
      );
    case 'expired':
      return closed('waiting', say(text.expiredNote));
    case 'closed':
      return closed('closed', say(text.closedNote));
    case 'replaced':
      return closed('closed', say(text.replacedNote));
    default:
      // The receipt below says how it ended.
      return null;
  }
}

/** Shows the whole order when it can't be answered here or now, with what the user chose if it was paid. */
function OrderOverview({
  entry,
  order,
  children,
}: {
  entry: SendMessageEntry;
  order: ReadOrder;
  children?: ReactNode;
}) {
  const { say } = useTexts();
  const { respondedValue, message } = entry;
  const chosen =
    typeof respondedValue === 'string' ? orderAnswerChoiceOf(message.widget, respondedValue) : undefined;
  const { shipTo, payment } = chosen ?? order;
  return (
    <CardFrame label={say(text.order, { merchant: siteOfOrder(order) })} className="tamb-checkout">
      <OrderHeader order={order} />
      <OrderContents order={order} />
      <DetailLines
        lines={[
          ...(shipTo ? [{ label: say(text.shipTo), value: `${shipTo.name}, ${shipTo.address}` }] : []),
          ...(payment ? [{ label: say(text.payWith), value: <PaymentDisplay payment={payment} /> }] : []),
        ]}
      />
      <OrderTotals order={order} />
      {children}
    </CardFrame>
  );
}
