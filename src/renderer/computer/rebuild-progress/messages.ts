import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const stepText = defineMessages({
  preparing: 'Getting ready',
  backingUp: 'Backing up files',
  creating: 'Creating the new computer',
  wiping: 'Wiping the old computer',
  replacing: 'Replacing the computer',
  moving: 'Moving files over',
  starting: 'Starting up',
  cleaningUp: 'Cleaning up',
  finishing: 'Finishing',
});

export const stateText = defineMessages({ done: 'done', active: 'in progress', pending: 'to do' });

export const titleText = defineMessages({
  update: 'Updating your Bots’ computer',
  reset: 'Resetting your Bots’ computer',
  recover: 'Recovering your Bots’ computer',
  reconnecting: 'Reconnecting to your Bots’ computer',
});

export const text = defineMessages({
  stepState: ', {stateText}',
  steps: 'Steps',
  progress: 'Progress',
  sendsPaused: 'Messages can’t be sent until it’s done. Your chats are safe.',
  stepWhilePaused: '{step}. Messages can’t be sent until it’s done.',
  reconnectingDetail: 'It was rebuilt, and hasn’t answered yet.',
  show: 'Show',
  continueInBackground: 'Continue in background',
  keepWaiting: 'Keep waiting',
  tryAgain: 'Try again',
  dismiss: 'Dismiss',
  cancel: 'Cancel',
  recover: 'Recover computer',

  resetFailed: 'Couldn’t reset the computer',
  resetFailedDetail: 'The reset stopped before it was done. Your chats are safe.',
  resetAgain: 'Reset again',
  recoverFailed: 'Couldn’t recover the computer',
  recoverFailedDetail: 'The recovery stopped before it was done. Your chats are safe.',
  recoverAgain: 'Recover again',
  updateFailed: 'Couldn’t update the computer',
  updateFailedDetail: 'If your Bots don’t respond, recover it.',
  updateSlow: 'This is taking longer than usual.',
  couldntReach: 'Couldn’t reach your Bots’ computer',
  couldntReachDetail: 'It hasn’t answered since it was rebuilt. Try again, or recover it.',
  recoverConfirm: 'Recover the computer?',
  recoverConfirmDetail:
    'Your files and logins are kept, as of their last backup. Installed apps and packages are removed.',
  takingLonger: 'This is taking longer than usual',
  resetSlowDetail: 'The reset is still running. You can still read your chats.',
  recoverSlowDetail: 'The recovery is still running. You can still read your chats.',
});
