import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  requestFiled: 'Asked on {date}. The app is added once they agree.',
});
