import { defineMessages } from '../../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Turn on notifications',
  why: 'Hear from your Bots when they finish or need you.',
  denied: 'Allow notifications for this app in your system’s settings.',
  failed: 'Notifications couldn’t be turned on. Try again.',
  turnOn: 'Turn on',
  openSettings: 'Open settings',
  notNow: 'Not now',
  areOn: 'Notifications are on',
  putAway: 'Notifications stay off',
});
