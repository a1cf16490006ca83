import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  skills: 'Skills',
  skillsLead: 'What {botName} knows how to do, for everyone who uses it',
  files: 'Files',
  filesLead: 'Documents that {name} knows by heart.',
  onBot: 'Skills of {botName}',
  onBotCount: '{count, plural, =0 {None yet} one {# skill} other {# skills}}',
  addMore: 'Add more skills',
  library: 'Your own skills',
  libraryEmpty: 'You have no skills of your own to add',
  added: { text: 'Added', context: 'a skill that the Bot has' },
  add: 'Add to {botName}',
  remove: 'Remove',
  edit: 'Edit',
  fileCount: '{count, plural, one {# file} other {# files}}',
  noFiles: 'No files yet',
  removeTitle: 'Remove “{name}”?',
  removeDetail: '{botName} loses it for everyone. This can’t be undone.',
});
