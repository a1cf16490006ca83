import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  welcome: 'Bots that get things done with you',
  welcomeLead: 'Ask for anything. They look it up, write it down and see it through.',
  signIn: 'Sign in',
  signingIn: 'Signing in',
  stillSignedIn: 'Still signed in on this computer',
  continueAs: 'Continue as {name}',
  signOutNamed: 'Sign out {name}',
  notSignedOut: 'This account couldn’t be signed out. Try again.',
  unnamedAccount: 'Unnamed account',
  terms: 'By signing in, you agree to the <0>terms of service</0>.',
  notKept: 'You won’t stay signed in',
  notKeptDetail:
    'No keyring is available on this computer, so you’ll have to sign in each time you start the app.',
  continueInBrowser: 'Continue in your browser',
  continueLead: 'Once you’re signed in there, this window continues automatically.',
  openAgain: 'Open the page again',
  copyLink: 'Copy link',
  copied: 'Copied',
  cancel: 'Cancel',
});
