import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  notHere: 'Not available on this computer',
  notAvailable: 'Not available',
  screenRecording: 'Screen Recording',
  accessibility: 'Accessibility',
  granted: 'Granted',
  missing: 'Missing',
  givePermission: 'Give permission',
  dragHelper: 'Opens System Settings and a panel. Drag {helperName} into each list.',
  dragHelperWithAdmin:
    'Opens System Settings and a panel. Drag {helperName} into each list, then ask an admin of this Mac to enter their name and password. Or ask your IT team to allow it.',
  settingsFailed: "Couldn't open System Settings. Try again.",
  openSettings: 'Open settings',
  opening: 'Opening…',
  allowedApps: 'Always-allowed apps',
  allowedAppsDetail: 'Orvo Bot can use these apps without asking first',
  apps: '{0, plural, one {# app} other {# apps}}',

  messages: { text: 'Messages', context: 'the app' },
  read: 'Read Messages',
  readDetail: 'Bots can search and read the conversations on this Mac',
  send: 'Send Messages',
  sendDetail: 'Bots can text people from this Mac',
  sendWithoutAsking: 'Send Without Asking',
  sendWithoutAskingDetail: 'Skips the approval card for every text',
  heldByAdmin: "Disabled by your admin. You can't turn this on.",
  recipients: 'Allowed recipients',
  recipientsDetail: 'Orvo Bot can text these people without asking first',
  people: '{0, plural, one {# person} other {# people}}',
});
