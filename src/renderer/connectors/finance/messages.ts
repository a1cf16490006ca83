import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  loadFailed: 'Couldn’t load your banks',
  none: 'No bank is linked yet.',
  linkFirst: 'Link a bank',
  linkAnother: 'Link another bank',
  linking: 'Finish in your browser',
  openAgain: 'Open the page again',
  startFailed: 'Couldn’t open the bank’s page. Try again.',
  bank: { text: 'Bank', context: 'stands in place of a bank’s unknown name' },
  syncing: 'Its accounts are still coming in.',
  needsSignIn: 'The bank wants you to sign in again.',
  failed: 'The bank isn’t responding.',
  signInAgain: 'Sign in again',
  removeFailed: 'Couldn’t remove it. Try again.',
  masked: { text: '•• {mask}', context: 'the last digits of an account’s number' },
  cash: { text: 'Cash', context: 'kind of bank account' },
  credit: { text: 'Credit card', context: 'kind of bank account' },
  loan: { text: 'Loan', context: 'kind of bank account' },
  investment: { text: 'Investments', context: 'kind of bank account' },
});
