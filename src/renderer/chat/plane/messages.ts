import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  transcript: 'Conversation transcript',
  olderPageFailed: 'Couldn’t load earlier messages',
  tryAgain: 'Try again',
  searchOlder: 'Load older history',
});
