import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Monthly limit',
  label: 'Set a monthly limit for usage credits',
  zero: 'Setting the limit to {zeroAmount} will prevent additional spending',
  remove: 'Remove limit',
  cancel: 'Cancel',
  save: 'Save',
  wholeAmounts: 'Enter a whole amount',
  belowMinimum: 'Enter a limit of at least {amount}',
});
