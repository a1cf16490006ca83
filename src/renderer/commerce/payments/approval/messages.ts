import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Pay {amount} to {merchant}?',
  approve: 'Approve',
  approving: 'Approving',
  confirming: 'Confirm with your passkey',
  cancel: 'Cancel',
  payAnotherWay: 'Pay another way',
  deny: 'Deny',
  otherBusy: 'Finish confirming the other purchase first',

  loadingMethods: 'Loading your Link wallet…',
  walletDefault: 'Your Link wallet’s default',
  staleMethods: 'This list may be out of date.',
  unreadMethods: 'Your Link wallet couldn’t be read.',
  retry: 'Try again',
  expires: 'Expires {month}/{year}',
  reconnect: 'Reconnect Link to choose a payment method. Link charges your default.',
  accountClosed:
    'Your Link account is closed. Connect a different Link account in Settings to pay with Link.',
  noMethods: 'No payment methods in your Link wallet. Add one in the Link app.',
  noneEligible: 'Add a card in Link to pay {amount}',
  addCard: 'Add card in Link',
  notTaken: 'Link doesn’t take this card for Orvo purchases',
  amexNotTaken: 'Link doesn’t take Amex for Orvo purchases',
  moreInLink:
    '{count, plural, one {# more in your wallet can’t be used here} other {# more in your wallet can’t be used here}}',

  approved: 'Approved',
  approvedHere: 'Approved. Your agent is completing the purchase.',
  finishInLink: 'This card was approved. Finish authorizing on the Stripe Link page that just opened.',
  denied: 'Denied',
  paidAnotherWay: 'You chose another way to pay. No charge was made.',
  expired: 'This request has expired. No charge was made.',
  closed: 'This request is no longer open.',

  needsAuth: 'Your Link account isn’t connected. Reconnect it in Settings, then ask again.',
  needsPasskey: 'This purchase needs your passkey to approve. Update Orvo Bot, then approve again.',
  notConfirmed: 'This purchase wasn’t confirmed. Approve again to retry.',
  needsEnrollment: 'Approving purchases needs a passkey. Approve again to add one.',
  unanswered:
    'There was no response, so this purchase may already be approved. Approve again to make sure. You’ll pay only once.',
});
