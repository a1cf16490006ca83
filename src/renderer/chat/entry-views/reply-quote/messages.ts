import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  empty: '(empty)',
  photo: 'Photo',
  unavailable: '(unavailable)',
  deleted: '(deleted)',
  jump: 'Jump to replied message',
  openThread: 'Open reply thread',
});
