import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  available: 'An update is ready for the computer',
  current: 'The computer is up to date',
  working: 'The computer is being rebuilt',
  update: 'Update',
  updating: 'Updating…',
  reset: 'Reset…',
  resetting: 'Resetting…',
  manage: 'Manage schedule',
  notInGroup: 'Open a chat with a single Bot to reset the computer',

  choiceTitle: 'Update the computer',
  choiceDetail: 'Your Bots pause for a few minutes. Their files and logins are kept.',
  schedule: 'Schedule…',
  updateNow: 'Update now',
  scheduleTitle: 'Schedule the update',
  rescheduleTitle: 'Reschedule the update',
  scheduleDetail: 'Choose a time when your Bots aren’t busy.',
  time: 'Time ({zone})',
  recurring: 'Install later updates at this time too',
  save: 'Schedule',
  scheduledTitle: 'Scheduled update',
  noSchedule: 'No update is scheduled',
  reschedule: 'Reschedule…',
  cancelUpdate: 'Cancel update',
  dismiss: 'Dismiss',
  done: 'Done',

  inProgress: 'The scheduled computer update is in progress',
  automatic: 'Automatic computer updates run at {0} {1} when a new image is available',
  failed: 'The scheduled computer update failed. Open it to reschedule or dismiss.',
  missed: 'The scheduled computer update was missed. Open it to choose another time.',
  scheduledFor: 'Computer update scheduled for {0} {1}',

  stopOne: 'Stop {name} and update?',
  stopMany: '{count, plural, other {Stop # Bots and update?}}',
  stopDetail:
    '{count, plural, one {{names} is} other {{names} are}} still working. The update stops that work.',
  stopHostDetail:
    '{count, plural, one {{names} is} other {{names} are}} still working. The computer restarts for the update, and that work stops.',
  stopAndUpdate: 'Stop and Update',
  stopping: 'Stopping…',
  notStopped: 'Couldn’t stop {names}, so nothing was updated. Try again.',

  resetTitle: 'Reset the computer?',
  resetDetail:
    'Your Bots get a new computer. Chats are kept, and so are files and logins from the last backup.',
  noneWorking: 'No Bot is working right now.',
  someWorking: '{count, plural, one {# Bot is} other {# Bots are}} working, and will be interrupted.',
  resetWarning:
    'Installed apps and packages are removed, and recent changes may be lost. This can’t be undone.',
  resetConfirm: 'Reset computer',
});
