import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  addToCart: 'Add to cart',
  inCart: '{quantity, plural, other {# in cart}}',
  cartCount: '{count, plural, one {# item in your cart} other {# items in your cart}}',
  full: 'Your cart is full. Check out or remove something first',
  addFailed: "Couldn't add to your cart. Try again",
});
