import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  moreUnread: '{count} unread',
  moreUnreadAbove: '{count} unread above',
  moreUnreadBelow: '{count} unread below',
});
