import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  settings: 'Settings',
  close: 'Close settings',
  sections: 'Sections',
  general: 'General',
  usage: { text: 'Usage', context: 'a pane of the settings' },
  updates: 'Updates',
  vault: 'Vault',
  computers: 'Computers',
});
