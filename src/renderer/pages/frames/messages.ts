import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  building: 'Building page…',
  deleted: 'Page deleted',
});
