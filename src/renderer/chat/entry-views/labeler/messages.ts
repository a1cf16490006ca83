import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  showMessage: 'Show the message',
  skip: { text: 'Skip', context: 'a question' },
  stopAsking: 'Stop asking',
  skipped: 'Question skipped',
  stopped: 'You won’t be asked this again',
  undo: 'Undo',
  failed: 'Couldn’t save that.',
  retry: 'Try again',
});
