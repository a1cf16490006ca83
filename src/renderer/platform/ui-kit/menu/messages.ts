import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  menuInput: 'Menu input',
  search: 'Search…',
  back: { text: 'Back', context: 'from a submenu to its menu' },
});
