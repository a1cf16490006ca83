import type { PurchasePayment } from '../../../card-formats/orders/payment.ts';
import {
  paymentNetworkLogos,
  paymentNetworkLogosAlt,
  paymentNetworkOf,
} from '../../chat/cards/images/paymentLogos.ts';
import { CardBadgeImage } from '../../chat/cards/images/ZellMarks.tsx';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import './paymentMethod.css';
import { text } from './messages.ts';

/** A means of payment, by its mark and its name. */
// LATER(commerce): the wallets' own marks, and the cards that are paid through Link.
export function PaymentMethodItem({ payment }: { payment: PurchasePayment }) {
  const say = useTranslate();
  return (
    <span className="tamb-payment-method">
      <PaymentMark payment={payment} />
      <span>
        {'last4' in payment
          ? say(text.card, { brand: payment.brand, last4: payment.last4 })
          : say(text[payment.method])}
      </span>
    </span>
  );
}

function PaymentMark({ payment }: { payment: PurchasePayment }) {
  const isDark = useStoreSelector(useClient().theme.snapshots, ({ resolved }) => resolved === 'dark');
  const network = 'brand' in payment && paymentNetworkOf(payment.brand);
  if (network)
    return (
      <img src={(isDark ? paymentNetworkLogosAlt : paymentNetworkLogos)[network]} alt="" draggable={false} />
    );
  return payment.method === 'zell_money' ? (
    <CardBadgeImage heightPx={16} />
  ) : (
    <Icon name="credit-card" aria-hidden />
  );
}
