import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  subtotal: 'Subtotal',
  tax: 'Tax',
  total: 'Total',
  taxIncluded: 'Tax is included.',
  taxPending: 'Calculating the tax…',
  taxFailed: 'Couldn’t calculate the tax. It’s added when you pay.',

  payWith: 'Pay with',
  newCard: 'New card',
  zellAccount: 'Zell Money account',
  approves: 'Test account that approves',
  isLinked: 'Test account that has approved before',
  neverApproves: 'Test account that never approves',
  noAnswer: 'Test account without an answer',
  noWallets: 'Phone wallets aren’t available on this computer.',

  email: 'Email for the invoice',
  enterEmail: 'Enter an email address',
  isBusiness: 'This is for a business',
  businessName: 'Business name',
  taxId: 'VAT number',
  taxIdRefused: 'This VAT number was not accepted',

  pay: 'Pay {amount}',
  buyInStore: 'Buy in the app store',
  tryAgain: 'Try again',
  newOffer: 'Get a new offer',
  cancel: 'Cancel',
  waitsForBank: 'Your bank is processing the payment. You can close this.',
  confirmWithBank: 'Your bank asks you to confirm this payment.',
  confirmInStore: 'Confirm the purchase in the app store.',
  approveInZell: 'Approve the request in Zell Money. This page continues automatically.',
  haveApproved: 'I’ve approved it',
  paid: 'Paid. Your plan is ready.',
});

/** By the code of a failure. */
export const failureTexts = defineMessages({
  ACTION_REFUSED: 'You haven’t confirmed the payment. Try again or use another payment method.',
  ACTION_UNSETTLED: 'You haven’t confirmed the payment. Try again or use another payment method.',
  SETUP_ACTION_FAILED: 'You haven’t confirmed the payment. Try again or use another payment method.',
  ADDRESS_INVALID: 'This address doesn’t exist. Check it.',
  ADDRESS_REQUIRED: 'Enter the billing address.',
  ALREADY_SUBSCRIBED: 'You already have this plan.',
  BILLING_COUNTRY_MISMATCH: 'This offer isn’t for the country of your billing address.',
  CART_EXPIRED: 'This offer has expired.',
  IN_APP_PURCHASE_UNAVAILABLE: 'There is no app store on this computer.',
  OFFER_REVIEW_REQUIRED: 'The offer has changed. Look at it again before you pay.',
  PAYMENT_FAILED: 'The payment didn’t go through. Try again or use another payment method.',
  PAYMENT_PENDING: 'Another payment is still being processed. Wait until it’s done.',
  SESSION_EXPIRED: 'This offer has expired.',
  ZELL_MONEY_APPROVAL_TIMED_OUT: 'The request in Zell Money has expired. Try again.',
  ZELL_MONEY_NOT_APPROVED: 'Zell Money didn’t get your approval. Try again.',
  other: 'Something went wrong. Try again.',
});
