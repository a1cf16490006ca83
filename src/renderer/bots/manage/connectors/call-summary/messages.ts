import { defineMessages } from '../../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  yes: 'Yes',
  no: 'No',
  search: 'Search',
  read: { text: 'Read', context: 'what a tool does' },
  list: { text: 'List', context: 'what a tool does' },
  argument: '{label}: {value}',
});
