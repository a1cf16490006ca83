import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  buyNow: 'Buy now',
  alsoAt: 'Also at {list}',
  notify: 'Tell me when it’s back',
  soldOut: 'Out of stock',
  unpriced: 'See the price in the shop',
  chosen: '{name}:',
  notWithThis: 'Not available with your other choices',
  moreValues: '{count, plural, one {# more} other {# more}}',
  fewerValues: 'Fewer',
  reasons: 'Why it fits',
  reviews: 'Reviews',
  reviewsFrom: 'From {source}',
  details: 'Details',
  about: 'About',
  links: 'Links',
});
