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
});
