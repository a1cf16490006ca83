import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'How should I look?',
  save: 'Save',
  saving: 'Saving',
  saved: 'Appearance saved',
  notOwner: 'Only the Bot’s owner can confirm this.',
});
