import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  settings: 'Settings',
  close: 'Close settings',
  sections: 'Sections',
});
