import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  receipt: 'Receipt from {merchant}',
  placed: { text: 'Placed', context: 'an order' },
  unconfirmed: { text: 'Not confirmed', context: 'an order' },
  failed: { text: 'Failed', context: 'an order' },
  cancelled: { text: 'Cancelled', context: 'an order' },
  mayBeCharged: 'You may have been charged. Check with the merchant before you order again.',
  quantity: 'Quantity {quantity, plural, other {#}}',
  operatedBy: 'Operated by {airline}',
  bookOn: 'Book on {site}',
  bookWithAirline: 'You can still book these flights on the airline’s own site.',
  subtotal: 'Subtotal',
  total: 'Total',
  charged: 'Charged by {merchant}',
  payable: 'Payable to {merchant}',
  contact: 'Updates go to',
  manage: 'Manage order',
});
