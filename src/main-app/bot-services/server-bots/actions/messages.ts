import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const messages = defineMessages({
  paymentFailed: 'Couldn’t answer this payment request. Try again.',
  paymentOutcomeUnknown:
    'Couldn’t tell how this payment request ended. Check your wallet before you try again.',
});
