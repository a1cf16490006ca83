import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  category: 'This Mac',
  messages: { text: 'Messages', context: 'Apple’s app for texting' },
  messagesUse: 'Read your conversations, and text for you',
  obsidian: 'Obsidian',
  obsidianUse: 'Search, read and write the notes of a vault',
  mobileNote: 'Your phone’s location and contacts are asked for on the phone itself.',

  connected: { text: 'Connected', context: 'status of an app' },
  setUp: { text: 'Not set up', context: 'status of an app' },
  notAvailable: 'Not available',

  access: 'Access',
  thisMac: 'This Mac',
  tools: 'What Bots can do',
  settingsHint: 'Turn it on in System Settings, under Privacy & Security.',
  alwaysAllowed: 'Always allowed',
  alwaysAllowedDetail: 'Bots may use {name} without asking.',
  remove: 'Remove',
  saveFailed: 'Couldn’t save. Try again.',

  read: 'Read messages',
  send: 'Send messages',
  contacts: 'Contacts',
  contactsDetail: 'Shows names in place of numbers.',
  contactsHeld: 'Turn it off in System Settings, under Privacy & Security.',
  grantFailed: 'Couldn’t ask for the permission. Try again.',

  automation: 'Control Mail',
  accessibility: 'Press “Send” in Mail',
  mailSend: 'Send mail',
  mailSendDetail: 'After you’ve approved the draft.',

  vault: 'Vault',
  noVault: 'Choose the folder of your vault.',
  choose: 'Choose',
  change: 'Change',
  chooseFailed: 'Couldn’t use that folder. Try again.',

  toolReadReminders: 'Read your lists',
  toolWriteReminders: 'Add, change and complete reminders',
  toolReadCalendar: 'See your events',
  toolWriteCalendar: 'Add and change events',
  toolReadNotes: 'Search and read notes',
  toolWriteNotes: 'Write notes',
  toolContacts: 'Look people up',
  toolLocation: 'Know where this Mac is',
});
