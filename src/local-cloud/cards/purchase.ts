import { randomUUID } from 'node:crypto';
import { purchaseLineOf } from '../../card-formats/orders/order.ts';
import type { PurchaseCard } from '../../card-formats/orders/purchase.ts';
import { isKeyOf } from '../../foundation/validate/records.ts';
import { bookOrderIn } from './orders/bookOrder.ts';
import { confirmAnswerTo, orderWidgetOf } from './orders/takeOrder.ts';
import type { Turn } from '../scripted-bot/turn.ts';
import { withBuyer } from './orders/buyer.ts';
import type { Scene } from './showcase.ts';
import { flightOrderIn, stayOrderIn } from './travelOrders.ts';

const TRAVEL_ORDERS = { flight: flightOrderIn, stay: stayOrderIn };

function reportsOf(
  variant: string,
): Pick<PurchaseCard, 'outcome' | 'orderNumber' | 'reason' | 'manageUrl'>[] {
  if (variant === 'failed') return [{ outcome: 'failed', reason: 'It sold out during checkout' }];
  if (variant === 'unconfirmed') return [{ outcome: 'unconfirmed' }];
  const placed = {
    outcome: 'placed',
    orderNumber: 'A-1042',
    manageUrl: 'https://books.example/orders/A-1042',
  } as const;
  return variant === 'twice' ? [{ outcome: 'unconfirmed' }, placed] : [placed];
}

/** An order, the user's yes, and how it ended. */
export function purchaseEntriesOf(turn: Turn, scene: Scene) {
  const [what = '', ...outcome] = scene.variant.split(' ');
  const travel = isKeyOf(TRAVEL_ORDERS, what) ? TRAVEL_ORDERS[what](scene) : undefined;
  const order = { ...withBuyer(turn, travel ?? bookOrderIn(scene)), orderId: randomUUID() };
  const widget = orderWidgetOf(
    travel ? `Book with ${order.merchant.name}?` : 'Order the atlas and two mugs for €57.40?',
    order,
  );
  const reports = reportsOf(travel ? outcome.join(' ') : scene.variant).map((report) => {
    const card: PurchaseCard = {
      kind: 'purchase',
      v: 1,
      orderId: order.orderId,
      chargedAtMs: scene.nowMs,
      ...report,
    };
    const message = {
      type: 'text',
      content: purchaseLineOf(order, card),
      cards: { items: [{ card }], start: 0 },
    };
    return { kind: 'send-message', message };
  });
  return [
    {
      kind: 'send-message',
      message: { type: 'widget', widget },
      respondedValue: confirmAnswerTo(order),
      respondedValueEchoed: true,
    },
    { kind: 'message', role: 'user', content: confirmAnswerTo(order) },
    ...reports,
  ];
}
