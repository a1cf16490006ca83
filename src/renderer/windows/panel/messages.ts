import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  openComposer: 'Open composer',
  switchBot: 'Switch bot',
  unmount: 'Unmount from Desktop',
  attachments: 'Attachments',
  send: 'Send',
  capture: 'Capture a window or region',
  removeFile: 'Remove {name}',
  notSent: 'Couldn’t send. Try again.',
  failed: 'That didn’t work. Try again.',
  noWindow: 'Bring the app’s window into view to capture it.',
  files: '{count, plural, one {# file} other {# files}}',
});
