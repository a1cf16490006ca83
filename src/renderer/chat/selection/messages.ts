import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  actions: 'Selection actions',
  addToChat: 'Add to chat',
});
