import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  sepaDebit: 'SEPA Direct Debit',
  card: 'Card',
  bankAccount: 'Bank account',
  expired: 'Expired {month}',
  isDefault: 'Default',
  title: 'Payment methods',
  loadFailed: 'Could not load your payment methods',
  addedElsewhere: 'Cards are added on your billing page. They show up here afterwards.',
  openBillingPage: 'Open billing page',

  addCard: 'Add card',
  setAsDefault: 'Set as default',
  remove: 'Remove',
  removeTitle: 'Remove {card}?',
  removeBody: 'Removing this card does not change your subscriptions.',
  keep: 'Keep',
  useThisCard: 'Use this card',
  renewalPaid: 'Your renewal is paid',

  saveCard: 'Save card',
  cancel: 'Cancel',
  tryAgain: 'Try again',
  useAsDefault: 'Use as my default payment method',
  confirmWithBank: 'Your bank asks you to confirm this card.',
  onlyAdmins: 'Only a billing admin can change payment methods.',
  cardEntryFailed: 'Couldn’t load the card field.',
  requestFailed: 'Something went wrong. Try again.',
});

/** By the service's word for why a bank declined. */
export const declineTexts = defineMessages({
  AUTHENTICATION_EXPIRED: 'The verification wasn’t finished in time. Try again or use a different card.',
  AUTHENTICATION_FAILED: 'Your bank couldn’t verify this payment. Try again or use a different card.',
  AUTHORIZATION_REVOKED:
    'The authorization for this payment method was withdrawn. Try again to authorize it, or use a different payment method.',
  CARD_NOT_SUPPORTED: 'This card can’t be used for this purchase. Try a different card.',
  EXPIRED_CARD: 'This card has expired. Try a different card.',
  INCORRECT_CVC: 'The security code is incorrect. Enter your card again.',
  INCORRECT_NUMBER: 'The card number is incorrect. Enter your card again.',
  INCORRECT_POSTAL_CODE: 'The postal code doesn’t match your card. Check your billing address and try again.',
  INSUFFICIENT_FUNDS: 'Your card has insufficient funds. Try a different card.',
  LIMIT_EXCEEDED: 'This charge is over your card’s limit. Try a different card.',
  TRY_AGAIN_LATER: 'Your bank couldn’t process this payment right now. Try again or use a different card.',
  other: 'Your card was declined. Try a different card.',
});
