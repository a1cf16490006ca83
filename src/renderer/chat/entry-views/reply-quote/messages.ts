import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  empty: '(empty)',
  photo: 'Photo',
  page: 'Page',
  drawing: 'Drawing',
  phoneCall: 'Phone call',
  draft: 'Draft',
  request: { text: 'Request', context: 'of a Bot, to the user' },
  card: { text: 'Card', context: 'in a conversation' },
  unavailable: '(unavailable)',
  deleted: '(deleted)',
  jump: 'Jump to replied message',
  openThread: 'Open reply thread',
});
