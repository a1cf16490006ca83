import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  back: 'Back',
  close: 'Close',
  clear: 'Clear',
  cancel: 'Cancel',
  confirm: 'Confirm',
});
