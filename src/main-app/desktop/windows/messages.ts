import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const messages = defineMessages({
  crashLoopMessage: '{appName} keeps crashing.',
  crashLoopDetail: 'Your conversations are safe. You can load the window again, or quit and come back later.',
  reload: 'Reload',
  quit: 'Quit',
});
