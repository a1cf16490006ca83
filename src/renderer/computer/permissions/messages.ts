import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  reminders: 'Reminders',
  calendar: 'Calendar',
  contacts: 'Contacts',
  notes: 'Notes',
  mail: 'Mail',
  location: { text: 'Location', context: 'a permission' },
  remindersUse: 'Read, add and complete reminders',
  calendarUse: 'See your events, and add new ones',
  contactsUse: 'Look people up',
  notesUse: 'Search, read and write notes',
  mailUse: 'Open drafts in Mail',
  locationUse: 'Know where this computer is',

  allow: 'Allow',
  allowed: 'Allowed',
  openSettings: 'Open settings',
  notAvailable: 'Not available',
  waiting: 'Waiting for macOS…',
  settingsHint: 'Turn it on in System Settings, under Privacy & Security.',
  requestFailed: 'Couldn’t ask for the permission. Try again.',
  settingsFailed: "Couldn't open System Settings. Try again.",

  automationHint: 'Under Automation, let {helperName} control Mail.',
  accessibilityHint: 'Under Accessibility, turn on {helperName}.',

  automationGrant: 'Automation',
  automationGrantUse: 'Lets Bots send texts through Messages',
  fullDiskAccessGrant: 'Full Disk Access',
  fullDiskAccessGrantUse: 'Lets Bots read your conversations',
  contactsGrant: 'Contacts',
  contactsGrantUse: 'Lets Bots find people by name',
  allowNamed: 'Allow {permission}',
});
