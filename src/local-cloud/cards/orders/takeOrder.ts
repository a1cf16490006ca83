import { randomUUID } from 'node:crypto';
import { type Order, purchaseLineOf } from '../../../card-formats/orders/order.ts';
import {
  ORDER_CANCEL_ANSWER,
  ORDER_CONFIRM_ANSWER,
  orderAnswerChoiceOf,
  orderConfirmAnswerOf,
} from '../../../card-formats/orders/orderAnswer.ts';
import type { PurchaseCard } from '../../../card-formats/orders/purchase.ts';
import type { Turn } from '../../scripted-bot/turn.ts';
import { type OrderDraft, withBuyer } from './buyer.ts';

/** How long the merchant takes. A hotel or airline is asked first. */
const PLACING_MS = { shop: 1500, travel: 4000 };

export type OrderEnd = Pick<PurchaseCard, 'outcome' | 'reason' | 'failure'>;

export const confirmAnswerTo = ({ total }: Order) =>
  total ? orderConfirmAnswerOf(total) : ORDER_CONFIRM_ANSWER;

export const orderWidgetOf = (prompt: string, order: Order) => ({
  prompt,
  options: [confirmAnswerTo(order), ORDER_CANCEL_ANSWER].map((value) => ({ value, label: value })),
  order,
});

/** Shows the order and waits. Paid, it ends in a message with the purchase. Answers whether it was bought. */
export async function takeOrder(
  turn: Turn,
  bought: OrderDraft,
  { outcome = 'placed', onPaid, ...why }: Partial<OrderEnd> & { onPaid?: () => void } = {},
): Promise<boolean> {
  const order = { ...withBuyer(turn, bought), orderId: randomUUID() };
  const widget = orderWidgetOf(`Your order with ${order.merchant.name} is ready to pay.`, order);
  const answer = await turn.ask({
    message: { type: 'widget', widget },
    reason: widget.prompt,
    skipped: { widgetSkipped: true },
  });
  if (answer === undefined) return false;
  const choice = orderAnswerChoiceOf(widget, answer);
  if (!choice) {
    const isCancelled = answer === '' || answer === ORDER_CANCEL_ANSWER;
    const why = isCancelled
      ? 'All right, I left the checkout.'
      : 'That wasn’t an answer to this order and its total.';
    await turn.say(`${why} Nothing was ordered.`, { pieces: 5 });
    return false;
  }

  onPaid?.();
  await turn.wait(order.flights || order.stay ? PLACING_MS.travel : PLACING_MS.shop);
  const card: PurchaseCard = {
    kind: 'purchase',
    v: 1,
    orderId: order.orderId,
    outcome,
    ...why,
    chargedAtMs: turn.now(),
    ...(outcome === 'placed' && {
      orderNumber: `A-${1000 + turn.transcript.record.rows.length}`,
      total: order.total,
      manageUrl: order.merchant.url && new URL('/orders', order.merchant.url).href,
      ...(choice.payment.method !== 'none' && { payment: choice.payment }),
    }),
  };
  const content = purchaseLineOf(order, card);
  turn.transcript.append({
    kind: 'send-message',
    message: { type: 'text', content, cards: { items: [{ card }], start: 0 } },
  });
  return outcome !== 'failed';
}
