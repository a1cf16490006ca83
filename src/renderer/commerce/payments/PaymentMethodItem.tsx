import type { ReactNode } from 'react';
import type { PurchasePayment } from '../../../card-formats/orders/payment.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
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
  /** The cards that are known to stand behind wallets. */
  walletCards?: readonly WalletCard[] | undefined;
}

export interface WalletCard {
  wallet: PurchasePayment['method'];
  brand: string;
  last4: string;
}

const cardBehind = ({ payment, walletCards }: PaymentProps) =>
  'last4' in payment ? undefined : walletCards?.find(({ wallet }) => wallet === payment.method);

const cardNameOf = (
  { method, brand }: Extract<PurchasePayment, { brand: string }>,
  cardName: string | undefined,
  say: Texts['say'],
): string => cardTitleOf({ nickname: (method === 'vault_card' && cardName) || '', brand }, say);

/** A means of payment in words. */
export function paymentTextOf(props: PaymentProps, say: Texts['say']): string {
  const { payment, cardName } = props;
  if ('last4' in payment)
    return say(payment.method === 'link' ? text.linkCard : text.card, {
      brand: cardNameOf(payment, cardName, say),
      last4: payment.last4,
    });
  const card = cardBehind(props);
  const wallet = say(text[payment.method]);
  return card
    ? say(text.walletCard, { wallet, brand: cardTitleOf({ nickname: '', ...card }, say), last4: card.last4 })
    : wallet;
}

/** A means of payment by its mark, its name and the end of its number. */
export function PaymentDisplay(props: PaymentProps) {
  const { payment, cardName } = props;
  const say = useTranslate();
  const behind = cardBehind(props);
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
        <>
          <span aria-hidden={behind && true}>{say(text[payment.method])}</span>
          {behind && (
            <>
              <CardMark brand={behind.brand} isNamed />
              <span aria-hidden>
                <Last4 digits={behind.last4} />
              </span>
              <KitVisuallyHidden>{paymentTextOf(props, say)}</KitVisuallyHidden>
            </>
          )}
        </>
      )}
    </span>
  );
}

type VaultCardPayment = Extract<PurchasePayment, { method: 'vault_card' }>;

/** The user's own name for a card, with the card's network and last digits below it. */
function NamedVaultCard({ name, payment }: { name: string; payment: VaultCardPayment }) {
  const say = useTranslate();
  return (
    <span className="tamb-named-card">
      <KitText truncate dir="auto" aria-hidden>
        {name}
      </KitText>
      <KitText level="label" color="secondary" className="tamb-payment-method" aria-hidden>
        {say(text.cardLabel)} <CardMark brand={payment.brand} isNamed /> <Last4 digits={payment.last4} />
      </KitText>
      <KitVisuallyHidden>{paymentTextOf({ payment, cardName: name }, say)}</KitVisuallyHidden>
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
  isPaid?: boolean;
}

/** The row that says how an order will be paid, or was. */
export function PaymentMethodItem({ menu, disabled, isPaid = false, ...shown }: PaymentMethodItemProps) {
  const say = useTranslate();
  const { payment, cardName } = shown;
  return (
    <PickerRow label={say(isPaid ? text.paidWith : text.payWith)} {...{ menu, disabled }}>
      {cardName && payment.method === 'vault_card' ? (
        <NamedVaultCard name={cardName} payment={payment} />
      ) : (
        <PaymentDisplay {...shown} />
      )}
    </PickerRow>
  );
}
