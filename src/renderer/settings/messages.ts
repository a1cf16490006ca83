import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  settings: 'Settings',
  close: 'Close settings',
  general: 'General',
  usage: { text: 'Usage', context: 'a pane of the settings' },
  vault: 'Vault',
  computers: 'Computers',
});
