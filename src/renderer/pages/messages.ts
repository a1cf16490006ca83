import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  rename: 'Rename “{title}”',
  titleLabel: 'Title',
  notRenamed: 'Couldn’t rename the page',
  untitled: 'Untitled page',
});
