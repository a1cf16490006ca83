import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  actions: 'Message actions',
  react: 'Add reaction',
  reply: { text: 'Reply', context: 'to a message' },
  startThread: 'Start a thread',
  copy: { text: 'Copy', context: 'a message' },
  copied: 'Copied',
  copyFailed: 'Couldn’t copy',
  download: 'Download',
  expand: 'Expand',
});
