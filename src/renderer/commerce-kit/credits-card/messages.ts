import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  credits: 'Credits',
  remaining: '<0>{balance}</0> remaining',
  addCredits: 'Add credits',
  thisMonth: 'This month',
  usedOfLimit: '{used} of {limit}',
  monthlyLimit: 'Monthly limit',
  noLimit: 'None',
  autoTopUp: 'Auto top-up',
  off: 'Off',
  edit: 'Edit',
  editLimit: 'Edit the monthly limit',
  editRule: 'Edit automatic top-ups',
  included: 'Included in your plan',
  used: '{percent} used',
  resets: 'Resets {date}',
  limitReached: 'Monthly spend limit reached. Increase your limit to continue working.',
  expire: 'Credits expire after two years',
});
