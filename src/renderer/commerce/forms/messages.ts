import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  reveal: 'Show {label}',
  conceal: 'Hide {label}',
  search: { text: 'Search', context: 'a list of choices' },
  noMatch: 'Nothing matches',
  country: 'Country',
  suggestedAddresses: 'Suggested addresses',
});
