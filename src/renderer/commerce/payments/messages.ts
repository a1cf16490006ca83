import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  card: '{brand} ending in {last4}',
  none: 'No payment method',
  zell_money: 'Zell Money',
  stripe_link: 'Stripe Link',
  shop_pay: 'Shop Pay',
});
