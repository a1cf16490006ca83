import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const messages = defineMessages({
  signInRequired: 'Sign in to continue.',
  signInExpired: 'Your sign-in has expired. Sign in again.',
  loginTimedOut: 'Signing in took too long. Try again.',
  loginUnreachable: 'The sign-in service can’t be reached. Check your connection and try again.',
  loginDidNotFinish: 'The sign-in wasn’t finished in the browser. Try again.',
  loginFailed: 'You couldn’t be signed in. Try again.',
  savedSignInMissing: 'This account is no longer signed in on this computer. Add it again.',
  refreshUnavailable: 'Your sign-in couldn’t be renewed (status {httpStatus}). Try again in a moment.',
  refreshPaused: 'Your sign-in couldn’t be renewed after several tries. The app will try again soon.',
  refreshMalformed:
    'Your sign-in couldn’t be renewed, because the server sent an invalid response. Try again in a moment.',
  accountRefused: 'This account can’t be used on this computer.',
  claimNeedsStartup: 'Quit the app and open it again to use this account on this computer.',
  refusedCredentialsRetained:
    'This account can’t be used on this computer, but its sign-in details couldn’t be removed.',
  retainedAfterFailedLogout:
    'You’re signed out, but your sign-in details couldn’t be removed from this computer.',
});
