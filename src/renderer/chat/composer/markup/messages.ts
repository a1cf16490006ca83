import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  undo: 'Undo last mark',
  arm: 'Mark up image',
  disarm: 'Done marking up',
  markCount: '{count, plural, one {Image · # mark} other {Image · # marks}}',
  preparing: 'Preparing image…',
  exit: 'Stop editing image',
  comment: 'Comment {number}',
  commentPlaceholder: 'What should change here?',
});
