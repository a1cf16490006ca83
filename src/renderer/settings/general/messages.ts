import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  notSaved: "Couldn't save. Try again.",

  themeSystem: { text: 'System', context: 'theme' },
  themeDark: { text: 'Dark', context: 'theme' },
  themeLight: { text: 'Light', context: 'theme' },

  language: 'Language',
  searchLanguage: 'Search language',
  closeLanguagePicker: 'Close language picker',
  followSystem: 'Follow System',

  timeZone: 'Timezone',
  timeZoneUnread: 'Couldn’t load your timezone',
  searchTimeZone: 'Search timezone',
  closeTimeZonePicker: 'Close timezone picker',
  autoDetect: 'Auto-detect',
  autoDetected: 'Auto-detect ({0})',

  threads: 'Threads',
  threadsBeside: 'Open Threads Beside the Main Chat',
  threadsBesideDetail:
    'Show a task thread next to the main chat when the window is wide enough, instead of covering it',
  tasksPeek: 'Count tasks above the chat',
  tasksPeekDetail: 'Show how many of a Bot’s tasks are open, and list them with a click',

  networkDebugger: 'Network Debugger',
});
