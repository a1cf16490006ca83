import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  files: 'Files',
  noFiles: 'No files yet. Upload what the Bot should be able to look up.',
  upload: 'Upload',
  waiting: 'Waiting',
  uploadingNamed: 'Uploading {name}',
  cancelNamed: 'Cancel the upload of {name}',
  moreActions: 'More actions',
  moreActionsFor: 'More actions for {name}',
  remove: 'Remove',
  removeTitle: 'Remove “{name}”?',
  removeDetail: 'The Bot can no longer read this file for anyone. This can’t be undone.',
  replace: 'Replace',
  skip: 'Skip',
  replaceTitle:
    '{count, plural, one {Replace the file with the same name?} other {Replace # files with the same names?}}',
  replaceDetail:
    '{count, plural, one {The Bot already has {names}. Replacing removes the old file for everyone.} other {The Bot already has {names}. Replacing removes the old files for everyone.}} This can’t be undone.',
  more: '{count, plural, one {# more} other {# more}}',
  removeFailed: 'Couldn’t remove “{name}”. Try again.',

  added: '{count, plural, one {Added # file.} other {Added # files.}}',
  failed: '{count, plural, one {# file couldn’t be uploaded.} other {# files couldn’t be uploaded.}}',
  nothingAdded: 'Nothing was added.',
  tooLarge: 'Skipped {names}: a file can be up to {limit}.',
  empty: '{empty, plural, one {Skipped # empty file.} other {Skipped # empty files.}}',
  hiddenName: 'Skipped {names}: a name can’t begin with a dot.',
  tooMany: 'Skipped {names}: a Bot can have up to {limit} files.',
  overTotal: 'Skipped {names}: a Bot’s files can be up to {limit} together.',
});
