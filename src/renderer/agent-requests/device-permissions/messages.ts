import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  permissionGiven: 'Permission given',
  allow: 'Allow',
  openSettings: 'Open settings',
  notAvailable: 'Not available',
  checking: 'Checking…',
  waiting: 'Waiting',
  askedAgain: 'Asked again below',
  title: 'Allow access to {name}?',
  where: 'Needs a permission on {machine}.',
  yourMac: 'your Mac',
  waitingFor: 'Open this conversation on {machine} to give it.',
  onPhone: 'Open this conversation on your phone to give the permission.',
  settingsBody: 'Turn it on under Privacy & Security.',
  needsMac: 'Not available: this needs a Mac.',
  commandFailed: 'Couldn’t ask the system. Try again.',
  continue: 'Continue',
  notNow: 'Not now',
  skipped: 'Skipped',

  messages: { text: 'Messages', context: 'the app' },
  notes: 'Notes',
  reminders: 'Reminders',
  calendar: 'Calendar',
  contacts: 'Contacts',
  location: { text: 'Location', context: 'a permission' },
  mail: 'Mail',

  reasonTitle: 'This Bot needs a permission',
});
