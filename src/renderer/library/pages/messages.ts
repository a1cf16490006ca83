import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  delete: 'Delete',
  deleteTitle: 'Delete “{title}”?',
  deleteDetail: 'The page is gone for good, also for those you have shared it with.',
});
