import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Automatic top-ups',
  description: 'Add credits when your balance is low.',
  enabled: 'Top up automatically',
  whenBelow: 'When below',
  add: 'Add',
  cancel: 'Cancel',
  hasMonthlyCap: 'Limit what is added each month',
  monthlyCap: 'Monthly limit',

  declined: 'Auto top-up is set, but the {topUpAmount} charge failed. Try another card to add credits.',
  methodMissing:
    'Auto top-up is set, but the {topUpAmount} charge failed. Add a payment method to add credits.',
  chargeFailed: 'Auto top-up is set, but the {topUpAmount} charge failed. Try again later to add credits.',
});
