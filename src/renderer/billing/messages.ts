import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  purchased: '{amount} in credits added',
  purchasedBody: 'Your Bots can use them right away.',
  purchaseFailed: 'No credits were added',
  purchaseFailedBody: 'The purchase of {amount} didn’t go through.',
  noWallet: 'Credits can’t be bought here',
  noWalletBody: 'Your account has no credits in the app right now. See your billing page for details.',
  done: 'Done',
  openBillingPage: 'Open billing page',
});
