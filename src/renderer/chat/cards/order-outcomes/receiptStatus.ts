import type { Order } from '../../../../card-formats/orders/order.ts';
import { ORDER_CANCEL_ANSWER, orderAnswerChoiceOf } from '../../../../card-formats/orders/orderAnswer.ts';
import type { PurchaseCard } from '../../../../card-formats/orders/purchase.ts';
import type { Receipt } from './receipts.ts';

type Settled = Pick<PurchaseCard, 'payment' | 'contact' | 'manageUrl' | 'stay'>;

export type ReceiptStatus =
  | { kind: 'cancelled' }
  | { kind: 'placed' | 'unconfirmed'; orderNumber?: string; settled: Settled }
  | ({ kind: 'failed' } & Pick<PurchaseCard, 'reason' | 'failure'>);

export function receiptStatusOf({ orderEntry, purchase }: Receipt): ReceiptStatus {
  const { outcome, orderNumber, reason, failure, payment, contact, manageUrl, stay } = purchase;
  if (orderEntry.respondedValue === ORDER_CANCEL_ANSWER) return { kind: 'cancelled' };
  if (outcome === 'failed') return { kind: 'failed', reason, failure };
  return { kind: outcome, orderNumber, settled: { payment, contact, manageUrl, stay } };
}

/** How the user chose to pay. A purchase that isn't confirmed yet doesn't say. */
function chosenPaymentOf({ message, respondedValue }: Receipt['orderEntry']) {
  if (typeof respondedValue !== 'string') return undefined;
  return orderAnswerChoiceOf(message.widget, respondedValue)?.payment;
}

/** The order with what the purchase confirmed in place of what was planned. */
export const receiptOrderOf = ({ orderEntry, order, purchase }: Receipt): Order => ({
  ...order,
  total: purchase.total ?? order.total,
  payment: purchase.payment ?? chosenPaymentOf(orderEntry) ?? order.payment,
  flights: purchase.flights ?? order.flights,
  stay: purchase.stay ?? order.stay,
  contact: purchase.contact ?? order.contact,
  manageUrl: purchase.manageUrl ?? order.manageUrl,
});
