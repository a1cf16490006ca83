import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  name: 'Name',
  description: 'Description',
  value: 'Value',
  exists: 'The Bot already has a secret with this name.',
  saveFailed: 'Couldn’t save the secret. Try again.',
});
