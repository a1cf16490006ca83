import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  search: 'Search the marketplace',
  suggestions: 'Suggestions',
  resultsFor: 'Results for “{query}”',
  nothingFound: 'No plugin is called “{query}”',
  nothingFoundHint: 'If it has an MCP server, you can add it yourself.',
});
