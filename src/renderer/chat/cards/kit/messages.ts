import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  back: { text: 'Back', context: 'scrolls a row of tiles' },
  seeMore: { text: 'See more', context: 'scrolls a row of tiles' },
});
