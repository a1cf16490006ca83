import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  newMessages: 'New messages',
  new: { text: 'New', context: 'messages' },
  scrollToBottom: 'Scroll to bottom',
  newCount: '{count, plural, one {# new message} other {# new messages}}',
  dismissNew: 'Dismiss new messages',
  attention: '{count, plural, one {# item needs your attention} other {# items need your attention}}',
  dismiss: 'Dismiss',
});
