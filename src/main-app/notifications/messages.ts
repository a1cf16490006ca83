import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const messages = defineMessages({
  notificationsOn: 'Notifications are on',
  botsTellYou: 'Your Bots can tell you when they need you.',
  yourBot: 'Your Bot',
  isWaiting: '{name} is waiting for you',
  waiting: 'Waiting for you',
  done: 'Finished working',
  open: 'Open',
});
