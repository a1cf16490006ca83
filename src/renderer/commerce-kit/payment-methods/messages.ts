import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  sepaDebit: 'SEPA Direct Debit',
  card: 'Card',
  bankAccount: 'Bank account',
  expired: 'Expired {month}',
  title: 'Payment methods',
  addedElsewhere: 'Cards are added on your billing page. They show up here afterwards.',
  openBillingPage: 'Open billing page',
});
