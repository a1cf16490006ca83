import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const messages = defineMessages({
  checkForUpdates: 'Check for Updates…',
  restartToUpdate: 'Restart to Update',
  quitApp: 'Quit {appName}',
});
