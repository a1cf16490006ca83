import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  buyCredits: 'Buy credits',
  amount: 'Amount',
  amounts: 'Amounts',
  checkout: 'Checkout',
  save: 'Save',
  done: 'Done',
  tryAgain: 'Try again',
  balanceFailed: 'Could not load the credit balance',
  loading: 'Loading',
  unavailable: 'Credits can’t be bought for this account at the moment.',

  payWith: 'Pay with',
  addPaymentMethod: 'Add Payment Method',

  offer: 'Auto top-up when balance is low',
  rule: '{topUpAmount} when below {thresholdAmount}',
  setUp: 'Set Up',
  edit: 'Edit',

  added: '{amount} added',
  newBalance: 'Your balance is now {balance}.',
  processing: 'Still being confirmed',
  processingBody:
    'Your bank hasn’t answered yet. The {amount} shows up here as soon as it does, so there’s no need to pay again.',
  invoice: 'Finish paying in your browser',
  invoiceBody: 'The invoice of {amount} has opened there. Your credits show up here once it’s paid.',
  inline: 'Pay in your browser',
  inlineBody:
    'You have no saved card here. Pay the {amount} on the checkout page; your credits show up here afterwards.',
  embeddedBody: 'Pay the {amount} below; your credits show up here afterwards.',
  openInvoice: 'Open invoice',
  openCheckout: 'Open checkout page',

  isOn: 'Auto top-up is on',
  isOff: 'Auto top-up is off',
  ruleFailed: 'Couldn’t save your auto top-up settings. Please try again from settings.',
  ruleWaits: 'Auto top-up isn’t on yet. You can set it up once the payment is confirmed.',
  changeWaits: 'Your auto top-up hasn’t changed yet. You can change it once the payment is confirmed.',
  ruleStillDue:
    'Auto top-up isn’t on, since it would charge you again right away. You can set it up in settings.',
  ruleNotLoaded: 'Couldn’t load your auto top-up settings',

  declined: 'The payment did not go through. Try again or use another card.',
  notCompleted: 'The payment could not be completed.',
  onlyAdmins: 'Only a billing admin can manage credits for this account',
  tooMany: 'Too many top-ups in a short time. Try again later.',
  requestFailed: 'The request could not be completed',

  dueTitle: 'Top up {amount} now?',
  dueBody:
    'Your balance of {balance} is already below {threshold}, so the first {amount} is charged as soon as you save.',
  dueConfirm: 'Save and top up',
  againTitle: 'Top up another {amount}?',
  againBody:
    'After this purchase, your balance of {balance} is still below {threshold}, so auto top-up charges another {amount} right away. If you pay only {paid}, it stays off.',
  againConfirm: 'Pay {amount}',
  againDecline: 'Pay only {amount}',
});
