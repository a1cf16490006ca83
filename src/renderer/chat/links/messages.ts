import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  linkPreview: 'Link preview: {0}',
  back: 'Back',
  seeMore: 'See more',
});
