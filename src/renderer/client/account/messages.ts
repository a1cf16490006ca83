import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  account: 'Mivren account',
  signingIn: 'Signing in',
  notSignedIn: 'Not signed in',
  signInFailed: 'That didn’t work, and nothing has changed. Try again.',
  accountNotAdded: 'The account wasn’t added',
  accountRefused: 'That account isn’t allowed on this computer',
  accountRefusedDetail: 'Your organization decides who may sign in here.',
  accountRefusedStaying: 'Your organization decides who may sign in here. You’re still signed in as {email}.',
  tryAnotherAccount: 'Try another account',
});
