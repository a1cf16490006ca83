import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  // Comments
  startCommenting: 'Comment on the page',
  doneCommenting: 'Done commenting',
  hint: 'Click anything on the page to leave a comment',
  hintFor: 'Click anything on the page to leave a comment for {agent}',
  selectionActions: 'Selection actions',
  comment: 'Comment',
  commentOn: 'Comment on {label}',
  commentHere: 'Comment',
  commentPlaceholder: 'What should change?',
  save: 'Save',
  cancel: 'Cancel',
  remove: 'Delete comment',
  openComment: 'Comment {number}: {note}',
  full: 'This page has {count} comments, and can’t hold more. Add them to the chat or delete some first.',
  waiting: '{count, plural, one {# comment} other {# comments}}',
  addToChat: 'Add to chat',
  added: 'Your comments are in the message box',
});
