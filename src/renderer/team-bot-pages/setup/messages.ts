import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  back: 'Back',
});
