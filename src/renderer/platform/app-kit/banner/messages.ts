import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  tryAgain: 'Try again',
  dismiss: 'Dismiss',
});
