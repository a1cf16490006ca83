import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  payWith: 'Pay with',
  paidWith: 'Paid with',
  cardLabel: { text: 'Card', context: 'before the network and the number of a payment card' },
  walletCard: '{wallet}, with {brand} ending in {last4}',
  card: '{brand} ending in {last4}',
  linkCard: '{brand} ending in {last4}, through Link',
  none: 'No payment method',
  paymentGone: 'The payment method you chose can no longer be used. Choose again.',
  zell_money: 'Zell Money',
  stripe_link: 'Stripe Link',
  shop_pay: 'Shop Pay',
  total: 'Total',
  replacedPrice: 'Was {replaced}, now',
  quantity: '{quantity, plural, other {# pieces}}',
  flight: 'Flight',
  out: { text: 'Out', context: 'the flight there' },
  back: { text: 'Back', context: 'the flight home' },
  readOnly: 'This can’t be answered from here.',
});
