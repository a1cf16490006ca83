import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  readOnlyConversation: 'Read-only Bot conversation',
  viewOnly: 'This chat is view-only',
  closeChat: 'Close Chat',
  noMessages: 'No messages from this agent yet',
});
