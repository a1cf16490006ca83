import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  details: { text: 'Details', context: 'opens the raw detail of a card' },
  copyCode: 'Copy code',
  copied: 'Copied',
  back: { text: 'Back', context: 'scrolls a row of tiles' },
  seeMore: { text: 'See more', context: 'scrolls a row of tiles' },
});
