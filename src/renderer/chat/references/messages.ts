import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  previewName: 'Referenced message preview',
  threadMessage: 'Message in a thread',
  you: 'You',
  bot: 'Bot',
  empty: '(empty)',
  image: 'Image',
  file: 'File',
  openThread: 'Open the thread to see this message',
  loading: 'Loading message',
  unavailable: "This message isn't available",
  openFile: 'Open {displayName}',
});
