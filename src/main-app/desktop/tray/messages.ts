import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const messages = defineMessages({
  waiting: 'Waiting for you',
  bots: 'Bots',
  yourBot: 'Your Bot',
  openApp: 'Open {0}',
  settings: 'Settings…',
  quit: 'Quit {0}',
});
