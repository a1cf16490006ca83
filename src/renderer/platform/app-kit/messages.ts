import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  share: 'Share',
  sharing: 'Sharing…',
  private: 'Private',
  showMore: 'Show more',
  readMore: 'Read more',
  showLess: 'Show less',
  loading: 'Loading',
  add: 'Add',
  addNamed: 'Add {name}',
  remove: 'Remove',
});
