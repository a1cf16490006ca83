import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  // The page's header
  rename: 'Rename “{title}”',
  titleLabel: 'Title',
  notRenamed: 'Couldn’t rename the page',
  untitled: 'Untitled page',

  // What stands in place of a page
  failed: 'Couldn’t open “{title}”',
  failedUntitled: 'Couldn’t open this page',
  failedNote: 'Nothing in it was changed.',
  retry: 'Retry',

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

  // Finding
  findInPage: 'Find in page',

  // Buttons that call a connector
  calling: 'Waiting for {connectorName}…',
  dismiss: 'Dismiss',
  callFailed: 'The call failed',
  callNotRecorded:
    'The call on {connectorName} went through, but this page couldn’t record it. Running it again would repeat the call.',
  callUnconfirmed:
    'No answer from {connectorName}. The call may have gone through, so check there before running it again.',
  notConnected: '{connectorName} isn’t connected',
  callRefused: 'This page can’t make that call',
  routineStarted: 'The routine is running',
  routineFailed: 'Couldn’t start the routine',
});
