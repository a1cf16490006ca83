import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

/** What the app around the kit may say in words of its own, and what this one says. */
export const hostTexts = defineMessages({
  addPaymentMethodFirst: 'Add a payment method first.',
  chooseAddPaymentMethod: 'Choose “Add Payment Method” first.',
});
