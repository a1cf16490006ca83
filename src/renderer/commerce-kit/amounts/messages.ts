import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  enterDollars: 'Enter a dollar amount',
  enterAmount: 'Enter a valid amount',
  belowMinimum: 'Minimum top-up is {amount}',
  aboveMaximum: 'Keep this at or below {amount}',
  capBelowAmount: 'Monthly limit must be at least one top-up',
  thresholdNotBelowAmount: 'Add more than the balance that you set',
});
