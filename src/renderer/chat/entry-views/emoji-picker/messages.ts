import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  choose: 'Choose an emoji',
  search: 'Search emoji',
  results: { text: 'Results', context: 'of an emoji search' },
  pinned: { text: 'Pinned', context: 'emoji' },
  recent: { text: 'Recently used', context: 'emoji' },
  pinHint: 'Right-click to pin',
  unpinHint: 'Right-click to unpin',
  loading: 'Loading emoji…',
  failed: 'Couldn’t load the emoji',
  noResults: 'No emoji found',
});
