import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  page: 'Page',
  open: 'Open “{title}”',
  unavailable: 'This page can’t be shown right now',
  updated: 'Updated “{title}”',
  updatedAt: 'Page update at {time}',
});
