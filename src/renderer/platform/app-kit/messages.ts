import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  share: 'Share',
  sharing: 'Sharing…',
  private: 'Private',
  showMore: 'Show more',
  readMore: 'Read more',
  showLess: 'Show less',
  loading: 'Loading',
  step: 'Step {step} of {count}',
  add: 'Add',
  addNamed: 'Add {name}',
  remove: 'Remove',
  copyLink: 'Copy link',
  copied: 'Copied',
  tooLong: 'Too long',
});
