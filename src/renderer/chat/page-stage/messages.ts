import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  showChat: 'Show the conversation with {name}',
  hideChat: 'Hide the conversation with {name}',
});
