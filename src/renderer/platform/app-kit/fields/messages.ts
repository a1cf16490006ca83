import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  optional: { text: '(optional)', context: 'a field that may stay empty' },
  find: { text: 'Find', context: 'words in a text' },
  found: { text: '{current} of {count}', context: 'hits of a search in a text' },
  nothingFound: 'No results',
  next: 'Next result',
  previous: 'Previous result',
  close: 'Close',
  search: { text: 'Search', context: 'a list of choices' },
  clear: { text: 'Clear', context: 'a search' },
  noMatch: 'Nothing matches',
  callingCode: 'Country code for {label}',
});
