import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const messages = defineMessages({
  notificationsOn: 'Notifications are on',
  botsTellYou: 'Your Bots can tell you when they need you.',
});
