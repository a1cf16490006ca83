import { use, useState } from 'react';
import { formatMoneyText } from '../../../card-formats/money/moneyText.ts';
import { type ReadOrder, siteOfOrder } from '../../../card-formats/orders/order.ts';
import {
  ORDER_CANCEL_ANSWER,
  orderAnswerOf,
  orderConfirmAnswerOf,
} from '../../../card-formats/orders/orderAnswer.ts';
import { shipToText } from '../../../card-formats/orders/orderLines.ts';
import type { PurchasePayment } from '../../../card-formats/orders/payment.ts';
import {
  chargeConfirmationText,
  paymentConfirmationText,
} from '../../../card-formats/orders/purchaseTexts.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { AnswerButton } from '../../chat/answers/RequestCard.tsx';
import type { AnswerState } from '../../chat/answers/useAnswer.ts';
import type { WidgetAnswer } from '../../chat/answers/useWidgetAnswer.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { CheckoutFrame } from '../payments/CheckoutFrame.tsx';
import { PaymentMethodItem, paymentTextOf } from '../payments/PaymentMethodItem.tsx';
import { PickerRow } from '../payments/PickerRow.tsx';
import { text as shared } from '../payments/messages.ts';
import { text } from './messages.ts';
import { OrderContents, OrderTotals } from './OrderContents.tsx';
import { OrderHeader } from './OrderHeader.tsx';
import { ContactsSection, PaymentSection } from './pickerSections.tsx';
import { OFFERED, shipsSomething, useOrderChoices } from './useOrderChoices.ts';

const VaultCardDialog = lazyModule(() => import('../vault/cards/VaultCardDialog.tsx')).component(
  (module) => module.VaultCardDialog,
);
const VaultContactDialog = lazyModule(() => import('../vault/contacts/VaultContactDialog.tsx')).component(
  (module) => module.VaultContactDialog,
);

const PAYS_NOTHING: PurchasePayment = { method: 'none' };

const UNPAID = new Map<AnswerState['failure'], MessageId>([
  ['failed', text.notSent],
  ['unknown', text.mayBePlaced],
]);

interface CheckoutFormProps {
  entry: SendMessageEntry;
  order: ReadOrder;
  answer: WidgetAnswer;
  onAnswer(value: string): void;
}

/** What is bought, in a few words. */
function thingsOf({ items, stay, flights, bulkPayments }: ReadOrder): string {
  if (stay) return visibleLineOf(stay.roomName);
  if (flights) return flights.map(({ origin, destination }) => `${origin} → ${destination}`).join(', ');
  const things = bulkPayments
    ? bulkPayments.map(({ memo, payee }) => memo ?? payee)
    : items.map(({ title, quantity = 1 }) => (quantity > 1 ? `${quantity} × ${title}` : title));
  return visibleLineOf(things.join(', '));
}

/** An order that waits for the user: where it goes, how it is paid, and the two answers. */
export function CheckoutForm({ entry, order, answer, onAnswer }: CheckoutFormProps) {
  const texts = useTexts();
  const { say, locale } = texts;
  const openSettings = use(ShellActionsContext)?.openSettings;
  const [adding, setAdding] = useState<'card' | 'contact' | null>(null);
  const proposed = order.payment ?? PAYS_NOTHING;
  const { hasVault, ...choices } = useOrderChoices(entry.id, order, proposed);
  const { payment, contact } = choices;
  const money = order.total ?? { amount: 0, currency: '' };
  const total = formatMoneyText(money, locale);
  const manage =
    openSettings &&
    (() => {
      choices.followVault();
      openSettings({ pane: 'vault', anchor: null });
    });
  // When the vault had to correct the card's name, the answer names the card, so that the user and the Bot mean the
  // same.
  const isAsOffered = payment.payment === proposed && contact.id === OFFERED;
  const ships = shipsSomething(order);
  const shipTo = ships ? contact.shipTo : undefined;

  const confirmation = {
    amount: total,
    site: siteOfOrder(order),
    merchant: visibleLineOf(order.merchant.name),
    shipsNothing: !ships,
    item: thingsOf(order),
    ...(shipTo && { address: shipToText(shipTo) }),
  };
  const description =
    payment.payment.method === 'none'
      ? chargeConfirmationText(texts, confirmation)
      : paymentConfirmationText(texts, confirmation, paymentTextOf(payment, say));
  const disabled = !answer.canAnswer;
  const gone = (choices.isContactGone && text.contactGone) || (choices.isPaymentGone && shared.paymentGone);
  const unpaid = answer.choice === 'pay' ? UNPAID.get(answer.failure) : undefined;
  return (
    <CheckoutFrame
      label={say(text.order, { merchant: confirmation.merchant })}
      answer={answer}
      note={unpaid ? say(unpaid) : answer.note}
      hint={!disabled && gone && say(gone)}
      actions={
        <>
          <AnswerButton
            answer={answer}
            choice="pay"
            variant="primary"
            runningLabel={say(text.paying)}
            about={{ payment: payment.payment, shipTo }}
            disabled={choices.isChoiceOutOfReach}
            aria-description={description}
            onAnswer={() =>
              onAnswer(
                isAsOffered
                  ? orderConfirmAnswerOf(money)
                  : orderAnswerOf({ payment: payment.payment, ...(shipTo && { shipTo }) }, money),
              )
            }
          >
            {say(text.pay, { total })}
          </AnswerButton>
          <AnswerButton
            answer={answer}
            choice="cancel"
            variant="ghost"
            runningLabel={say(text.cancelling)}
            onAnswer={() => onAnswer(ORDER_CANCEL_ANSWER)}
          >
            {say(text.cancel)}
          </AnswerButton>
        </>
      }
    >
      <OrderHeader order={order} />
      <OrderContents order={order} />
      <div className="tamb-checkout__choices">
        {ships && (
          <PickerRow
            label={say(text.shipTo)}
            disabled={disabled}
            menu={
              hasVault && (
                <ContactsSection
                  contacts={choices.contacts}
                  selectedContactId={choices.isContactGone ? null : contact.id}
                  onSelectContact={choices.chooseContact}
                  onNewContact={() => setAdding('contact')}
                  onManageContacts={manage}
                />
              )
            }
          >
            <bdi>{shipTo ? visibleLineOf(shipToText(shipTo)) : say(text.noShipping)}</bdi>
          </PickerRow>
        )}
        <PaymentMethodItem
          payment={payment.payment}
          cardName={payment.cardName}
          disabled={disabled}
          menu={
            hasVault && (
              <PaymentSection
                options={choices.payments}
                selectedOptionId={choices.isPaymentGone ? null : payment.id}
                onSelectOption={choices.choosePayment}
                onNewPayment={() => setAdding('card')}
                onManagePayments={manage}
              />
            )
          }
        />
      </div>
      <OrderTotals order={order} />
      {adding === 'card' && (
        <VaultCardDialog
          target={{ kind: 'add' }}
          onSaved={({ id }) => choices.choosePayment(id)}
          onClose={() => setAdding(null)}
        />
      )}
      {adding === 'contact' && (
        <VaultContactDialog
          credential={null}
          onSaved={({ id }) => choices.chooseContact(id)}
          onClose={() => setAdding(null)}
        />
      )}
    </CheckoutFrame>
  );
}
