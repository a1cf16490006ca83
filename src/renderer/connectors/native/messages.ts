import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  cancel: 'Cancel',
  setUp: 'Set up',
  actionFailed: 'That didn’t work. Try again.',
});
