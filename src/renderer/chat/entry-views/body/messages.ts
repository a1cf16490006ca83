import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  attachments: 'Attachments',
  numberedFile: '{name} ({number})',
  project: 'Project',
});
