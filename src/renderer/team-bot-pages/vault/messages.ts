import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  vault: 'Vault',
  empty: 'No logins yet',
  lead: '{botName} can sign in to these websites, for everyone who uses it.',
  add: 'Add a login',
});
