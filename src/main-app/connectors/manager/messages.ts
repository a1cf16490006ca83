import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const messages = defineMessages({
  serverGone: 'This connector is no longer there.',
  accountNameMissing: 'Give the account a name.',
  accountNameTaken: 'Another account of this connector has that name.',
  bankNotLinked: 'No bank was linked. Try again whenever you like.',
  productAccount: 'This account belongs to the connector and can’t be renamed.',
});
