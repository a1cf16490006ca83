import type { ReactNode } from 'react';
import type { PurchasePayment } from '../../../card-formats/orders/payment.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { KitVisuallyHidden } from '../../platform/overlays/announcer.tsx';
import { cardTitleOf } from '../vault/cards/cardTitle.ts';
import { CardMark, WalletMark } from './marks.tsx';
import { text } from './messages.ts';
import './payments.css';
import { PickerRow } from './PickerRow.tsx';

interface PaymentProps {
  payment: PurchasePayment;
  /** The name that the user gave the card. */
  cardName?: string | undefined;
}

const cardNameOf = (
  { method, brand }: Extract<PurchasePayment, { brand: string }>,
  cardName: string | undefined,
  say: Texts['say'],
): string => cardTitleOf({ nickname: (method === 'vault_card' && cardName) || '', brand }, say);

/** A means of payment in words. */
export const paymentTextOf = ({ payment, cardName }: PaymentProps, say: Texts['say']): string =>
  'last4' in payment
    ? say(payment.method === 'link' ? text.linkCard : text.card, {
        brand: cardNameOf(payment, cardName, say),
        last4: payment.last4,
      })
    : say(text[payment.method]);

/** A means of payment by its mark, its name and the end of its number. */
export function PaymentDisplay({ payment, cardName }: PaymentProps) {
  const say = useTranslate();
  const mark =
    'last4' in payment ? <CardMark brand={payment.brand} /> : <WalletMark wallet={payment.method} />;
  return (
    <span className="tamb-payment-method">
      {payment.method === 'link' && <WalletMark wallet="link" />}
      {mark}
      {'last4' in payment ? (
        <>
          <span aria-hidden>
            <bdi>{cardNameOf(payment, cardName, say)}</bdi> <Last4 digits={payment.last4} />
          </span>
          <KitVisuallyHidden>{paymentTextOf({ payment, cardName }, say)}</KitVisuallyHidden>
        </>
      ) : (
        <span>{say(text[payment.method])}</span>
      )}
    </span>
  );
}

export const Last4 = ({ digits }: { digits: string }) => (
  <bdi className="tamb-last4" dir="ltr">
    <span aria-hidden>•••• </span>
    {digits}
  </bdi>
);

export interface PaymentMethodItemProps extends PaymentProps {
  menu?: ReactNode;
  disabled?: boolean;
}

/** The row that says how an order will be paid. */
export function PaymentMethodItem({ payment, cardName, menu, disabled }: PaymentMethodItemProps) {
  const say = useTranslate();
  return (
    <PickerRow label={say(text.payWith)} {...{ menu, disabled }}>
      <PaymentDisplay {...{ payment, cardName }} />
    </PickerRow>
  );
}
