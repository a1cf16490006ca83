import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  delete: 'Delete',
  deleteTitle: 'Delete “{title}”?',
  deleteDetail: 'The page will be gone for good, including for people you’ve shared it with.',
});
