import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  files: 'Files',
  noFiles: 'No files yet',
  skills: 'Skills',
  noSkills: 'No skills yet',
  resources: 'What this Bot works with',
  open: { text: 'Open', context: 'a verb' },
});
