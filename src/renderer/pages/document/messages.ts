import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  saving: 'Saving…',
  saved: 'Saved',
  notSaved: 'Couldn’t save',
  retrySave: 'Retry save',

  // What stands in place of a document
  deleted: 'This document was deleted, or is no longer shared with you',
  failed: 'Couldn’t open “{title}”',
  failedUntitled: 'Couldn’t open this document',
  failedNote: 'Nothing in it was changed.',
  retry: 'Retry',
  copyUnsaved: 'Copy what you wrote',
  unsavedCopied: 'Your text is copied',
  unsavedNotCopied: 'Couldn’t copy your text',

  // Above the text
  notYours: 'Only the document’s owner can edit it.',
  changed: 'This document was changed elsewhere just now.',
  merged: 'This document was also changed elsewhere. It now has both changes.',
  doubled: 'The same lines were changed elsewhere. Both versions are in the document, one below the other.',
  offline: 'This is the text as of {time}. The latest version can’t be loaded right now.',
  dismiss: 'Dismiss',

  // Links and files
  openFullPage: 'Open in browser',
  openLink: 'Open link',
  copyLink: 'Copy link',
  fileGone: 'This file is no longer there',

  filesNotTaken: 'Pictures and files can’t be pasted into a document',

  findInDocument: 'Find in document',
});
