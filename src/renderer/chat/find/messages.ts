import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  onlyLoaded: 'Only the loaded messages were searched',
  searchAll: 'Search all messages',
});
