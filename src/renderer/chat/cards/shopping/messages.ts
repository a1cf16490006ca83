import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  results: '{count, plural, one {# product} other {# products}}',
  seeAll: 'See all',
  buyNow: 'Buy now',
  outOfStock: 'Out of stock',
});
