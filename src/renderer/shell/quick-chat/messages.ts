import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  messageBot: 'Message {name}',
  messageMainBot: 'Message your main Bot',
  addFiles: 'Add files',
  openChat: 'Open chat',
  send: 'Send',
  removeFile: 'Remove {name}',
  notSent: 'Couldn’t reach {name}. Press Enter to try again.',
  noBot: 'Your Bots aren’t ready yet. Press Enter to try again.',
});
