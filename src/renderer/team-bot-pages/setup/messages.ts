import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  back: 'Back',
  cancel: 'Cancel',
  save: 'Save',
  removeNamed: 'Remove {name}',
  showMore: '{count, plural, one {Show # more} other {Show # more}}',

  saveFailed: 'Couldn’t save that. Try again.',
  upload: 'Upload files',
  uploadFolder: 'Upload a folder',
  uploading: 'Uploading',
});
