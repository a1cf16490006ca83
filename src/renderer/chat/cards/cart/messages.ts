import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  addToCart: 'Add to cart',
  inCart: '{quantity, plural, other {# in cart}}',
  openCart: '{count, plural, one {Cart, # item} other {Cart, # items}}',
  full: 'Your cart is full. Check out or remove something first',
  addFailed: "Couldn't add to your cart. Try again",
});
