import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  placed: 'Order placed',
  unconfirmed: 'Order not yet confirmed',
  cancelled: 'Order cancelled',
  failed: "Couldn't place the order",
  cardChallenge: 'Your bank wants you to confirm this payment',
  withNumber: '{headline} · Order {orderNumber}',
  withReason: '{headline} · {reason}',
});
