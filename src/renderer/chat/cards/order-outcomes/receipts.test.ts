import { expect, test } from 'vitest';
import { ORDER_CANCEL_ANSWER, orderAnswerOf } from '../../../../card-formats/orders/orderAnswer.ts';
import { sampleCards } from '../../../../card-formats/samples/sampleCards.ts';
import { reply, sent } from '../../rows/testing/sampleEntries.ts';
import { lineItemSummaryOf } from './lineItems.ts';
import { receiptPlaceholderHeight } from './orderCardHeights.ts';
import { receiptsIndexOf } from './receipts.ts';
import { receiptOrderOf, receiptStatusOf } from './receiptStatus.ts';

const orderEntry = sent('order', {
  type: 'widget',
  widget: { order: { orderId: 'order-1', merchant: { name: 'Alder' } } },
});
const LINE = '- Order placed at Alder';

const report = (id: string, outcomes: string[], more: object = {}) =>
  sent(id, {
    type: 'text',
    content: LINE,
    cards: { start: 0, items: outcomes.map((outcome) => ({ card: { ...sampleCards.purchase, outcome } })) },
    ...more,
  });

test.each([
  ['the later of two reports', [report('a', ['unconfirmed']), report('b', ['placed'])], [['b', 'placed']]],
  ['a retry that worked', [report('a', ['failed']), report('b', ['placed'])], [['b', 'placed']]],
  [
    'a placed order, though a second attempt failed',
    [report('a', ['placed']), report('b', ['failed'])],
    [['a', 'placed']],
  ],
  ['two cards of one message', [report('a', ['placed', 'placed'])], [['a', 'placed']]],
  ['nothing while it streams', [{ ...report('a', ['placed']), streaming: true }], []],
])('an order has one receipt: %s', (_, reports, want) => {
  const { byEntry } = receiptsIndexOf([orderEntry, ...reports]);
  expect(
    [...byEntry].map(([id, receipts]) => [id, ...receipts.map(({ purchase }) => purchase.outcome)]),
  ).toEqual(want);
});

test.each([
  ['its line alone', [orderEntry, report('a', ['placed'], { content: ` ${LINE}\n` })], true],
  [
    'its line, with the receipt in a later one',
    [orderEntry, report('a', ['placed']), report('b', ['placed'])],
    true,
  ],
  [
    'that a second attempt failed',
    [orderEntry, report('b', ['placed']), report('a', ['failed'], { content: '- Order failed at Alder' })],
    false,
  ],
  [
    'more words',
    [orderEntry, report('a', ['placed'], { content: `${LINE}, but the mug comes later` })],
    false,
  ],
  ['a picture', [orderEntry, report('a', ['placed'], { images: [{ url: 'x' }] })], false],
  ['no order to draw a receipt from', [report('a', ['placed'])], false],
])('a message is hidden only behind a receipt that says it all: %s', (_, entries, isHidden) => {
  expect(receiptsIndexOf(entries).repeatingEntryIds.has('a')).toBe(isHidden);
});

test('the index stays the same object until a receipt changes', () => {
  const entries = [orderEntry, report('a', ['placed'])];
  const first = receiptsIndexOf(entries);
  expect(receiptsIndexOf([...entries, reply('more')], first)).toBe(first);
  const cancelled = receiptsIndexOf(
    entries.with(0, { ...orderEntry, respondedValue: ORDER_CANCEL_ANSWER }),
    first,
  );
  expect(cancelled.byEntry.get('a')?.map(receiptStatusOf)).toEqual([{ kind: 'cancelled' }]);
});

test('a receipt names the card that the user chose, unless the purchase names another', () => {
  const [offered, chosen, charged] = ['4242', '4444', '1881'].map(
    (last4) => ({ method: 'vault_card', brand: 'visa', last4 }) as const,
  );
  const total = { amount: 57.4, currency: 'EUR' };
  const order = { orderId: 'order-1', merchant: { name: 'Alder' }, total, payment: offered };
  const paid = {
    ...sent('order', { type: 'widget', widget: { order } }),
    respondedValue: orderAnswerOf({ payment: chosen! }, total),
  };
  const paymentAfter = (purchase: object) => {
    const { byEntry } = receiptsIndexOf([
      paid,
      sent('a', { type: 'text', content: LINE, cards: { start: 0, items: [{ card: purchase }] } }),
    ]);
    return receiptOrderOf(byEntry.get('a')![0]!).payment;
  };
  expect(paymentAfter({ ...sampleCards.purchase, outcome: 'unconfirmed' })).toMatchObject(chosen!);
  expect(paymentAfter({ ...sampleCards.purchase, payment: charged })).toMatchObject(charged!);
});

test('a subtotal is summed in minor units, and only beside charges', () => {
  const items = [0.1, 0.2].map((amount) => ({
    title: 'Pin',
    quantity: 2,
    amount: { amount, currency: 'EUR' },
  }));
  const charges = [{ kind: 'shipping' as const, label: 'Post', amount: { amount: 5, currency: 'EUR' } }];
  expect(lineItemSummaryOf({ items, charges })).toMatchObject({ count: 4, subtotalCents: 30 });
  expect(lineItemSummaryOf({ items, charges: [] })?.subtotalCents).toBeNull();
});

test('a stay’s receipt is taller where the name of the room needs further lines', () => {
  const { stay } = sampleCards.hotel_detail;
  const heightOf = (roomName: string, outcome: string) =>
    receiptPlaceholderHeight({
      orderEntry,
      order: {
        merchant: { name: 'Alder' },
        items: [],
        charges: [],
        stay: { stay, roomName, board: 'room_only', hotel: { name: 'Alder' }, cancellation: { refunds: [] } },
      },
      purchase: { ...sampleCards.purchase, outcome },
    } as never);
  for (const outcome of ['placed', 'unconfirmed'])
    expect(heightOf('Double room '.repeat(12), outcome)).toBeGreaterThanOrEqual(
      heightOf('Double room', outcome) + 2 * 16,
    );
});
