import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  groupChatLog: 'Couldn’t load this group chat',
});
