import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  account: 'Mivren account',
  signingIn: 'Signing in',
  notSignedIn: 'Not signed in',
  signInFailed: 'That didn’t work, and nothing has changed. Try again.',
});
