import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

/** A text that the app around the kit may replace, and what this app says instead. */
export const hostTexts = defineMessages({
  addPaymentMethodFirst: 'Add a payment method first.',
  chooseAddPaymentMethod: 'Choose “Add Payment Method” first.',
});
