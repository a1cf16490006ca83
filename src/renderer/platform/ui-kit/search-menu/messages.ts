import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  search: 'Search…',
  searchItems: 'Search menu items',
});
