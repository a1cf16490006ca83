import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  new: { text: 'New', context: 'a Bot that nobody has written to yet' },
  main: { text: 'Main', context: 'tag of the main Bot' },
  working: 'Working',
  waitsForYou: 'Waiting for you',
  unread: 'Unread',
  botName: 'Bot name',
});
