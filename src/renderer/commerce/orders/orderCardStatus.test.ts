import { expect, test } from 'vitest';
import { readOrder } from '../../../card-formats/orders/order.ts';
import { ORDER_CANCEL_ANSWER, ORDER_CONFIRM_ANSWER } from '../../../card-formats/orders/orderAnswer.ts';
import { sampleCards } from '../../../card-formats/samples/sampleCards.ts';
import { sent } from '../../chat/rows/testing/sampleEntries.ts';
import { type OrderCardFacts, orderCardStatusOf } from './orderCardStatus.ts';

const order = readOrder({ orderId: 'o', merchant: { name: 'Alder' }, expiresAtMs: 1000 })!;
const receipt = { orderEntry: sent('o', { type: 'widget' }), order, purchase: sampleCards.purchase };
const open = {
  isSettledElsewhere: true,
  isNewestOrder: true,
  nowMs: 0,
  isDismissed: false,
  canAnswer: true,
} satisfies OrderCardFacts;

test.each<[what: string, facts: Partial<OrderCardFacts>, status: object]>([
  ['open', {}, { kind: 'ready' }],
  ['somebody else’s', { canAnswer: false }, { kind: 'readonly' }],
  ['expired and dismissed', { nowMs: 1000, isDismissed: true }, { kind: 'expired' }],
  ['older and expired', { nowMs: 1000, isNewestOrder: false }, { kind: 'replaced' }],
  ['cancelled, though bought', { answer: ORDER_CANCEL_ANSWER, receipt }, { kind: 'cancelled' }],
  ['bought', { answer: ORDER_CONFIRM_ANSWER, receipt }, { kind: 'ordering', isSettledBelow: true }],
  [
    'paid, and followed by another order',
    { answer: ORDER_CONFIRM_ANSWER, isNewestOrder: false, nowMs: 1000 },
    { kind: 'ordering', isSettledBelow: false },
  ],
])('the card’s status for an order that is %s', (_, facts, status) =>
  expect(orderCardStatusOf(order, { ...open, ...facts })).toEqual(status),
);
