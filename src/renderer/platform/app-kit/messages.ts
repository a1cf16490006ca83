import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  share: 'Share',
  sharing: 'Sharing…',
  private: 'Private',
  showMore: 'Show more',
  loading: 'Loading',
  add: 'Add',
  addNamed: 'Add {name}',
  remove: 'Remove',
});
