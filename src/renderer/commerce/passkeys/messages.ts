import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  codeTitle: 'Confirm that it’s you',
  registerTitle: 'Add a passkey',
  doneTitle: 'Passkey added',

  intro: 'You’ll get a code first.',
  sendCode: 'Send code',
  sending: 'Sending the code…',
  enterCode: 'Enter the six digits that we sent to your email address.',
  code: 'Code',
  verify: 'Continue',
  verifying: 'Checking the code…',
  newCode: 'Send a new code',
  rejected: 'That isn’t the code. Try again.',
  codeExpired: 'That code has expired. Send a new one.',
  locked: 'Too many tries. Wait a little, then send a new code.',
  cooldown: 'We have just sent you a code. Enter that one, or wait a little for another.',
  refused: 'You can’t add a passkey to this account.',
  failed: 'Something went wrong, and no passkey was added.',
  tryAgain: 'Try again',

  ready: 'Your browser opens a page where you add the passkey. Then come back here.',
  open: 'Open the page',
  registering: 'Waiting for your browser…',
  ceremonyCancelled: 'You cancelled, and no passkey was added.',
  ceremonyExpired: 'The page timed out. Open it again.',
  ceremonyFailed: 'The page couldn’t add a passkey. Open it again.',
  ceremonyUnavailable: 'The page couldn’t be opened. Check your connection and try again.',

  done: 'You can approve purchases with it now.',
  finish: 'Done',
  cancel: 'Cancel',
});
