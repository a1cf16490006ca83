import { hasOrderExpired, type Order } from '../../../card-formats/orders/order.ts';
import { ORDER_CANCEL_ANSWER } from '../../../card-formats/orders/orderAnswer.ts';
import { type ReceiptStatus, receiptStatusOf } from '../../chat/cards/order-outcomes/receiptStatus.ts';
import type { Receipt } from '../../chat/cards/order-outcomes/receipts.ts';

export type OrderCardStatus =
  | ReceiptStatus
  /** `isSettledBelow`: a later message has the receipt. */
  | { kind: 'ordering'; isSettledBelow: boolean }
  | { kind: 'expired' | 'closed' | 'ready' | 'readonly' | 'replaced' };

export interface OrderCardFacts {
  receipt?: Receipt | undefined;
  /** Whether another message shows the receipt. */
  isSettledElsewhere: boolean;
  /** In the transcript, or just given. */
  answer?: string | undefined;
  isNewestOrder: boolean;
  nowMs: number;
  isDismissed: boolean;
  canAnswer: boolean;
}

export function orderCardStatusOf(order: Order, facts: OrderCardFacts): OrderCardStatus {
  const { receipt, answer } = facts;
  if (answer === ORDER_CANCEL_ANSWER) return { kind: 'cancelled' };
  if (receipt)
    return facts.isSettledElsewhere ? { kind: 'ordering', isSettledBelow: true } : receiptStatusOf(receipt);
  // Even if there is a newer order: a user who reads that a paid order was replaced would pay for it again.
  if (answer !== undefined) return { kind: 'ordering', isSettledBelow: false };
  if (!facts.isNewestOrder) return { kind: 'replaced' };
  if (hasOrderExpired(order, facts.nowMs)) return { kind: 'expired' };
  if (facts.isDismissed) return { kind: 'closed' };
  return { kind: facts.canAnswer ? 'ready' : 'readonly' };
}
