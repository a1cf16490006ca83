import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  name: 'Name',
  description: 'Description',
  value: 'Value',
  exists: 'The Bot has a secret of this name already.',
  saveFailed: 'Couldn’t save the secret. Try again.',
});
