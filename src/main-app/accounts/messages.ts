import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const messages = defineMessages({
  signInForAction: 'Sign in to Mivren to continue',
  unsupportedAction: 'This version of {product} can’t do that. Update it and try again.',
});
