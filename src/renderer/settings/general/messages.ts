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

  noDictionary:
    'There’s no dictionary yet. Type something in Chromium or Chrome so that it downloads one, then restart Orvo Bot.',

  threads: 'Threads',
  threadsBeside: 'Open Threads Beside the Main Chat',
  threadsBesideDetail:
    'Show a task thread next to the main chat when the window is wide enough, instead of covering it',
  tasksPeek: 'Count tasks above the chat',
  tasksPeekDetail: 'Show how many of a Bot’s tasks are open, and list them with a click',

  networkDebugger: 'Network Debugger',
  settingUnread: 'Couldn’t load this setting',
  systemDefault: 'System Default',
  numberedMicrophone: 'Microphone {0}',
  restartNow: 'Restart Now',
  notRestarted: "Couldn't restart. Try again.",

  useSecurityKeys: 'Use hardware security keys',
  securityKeysDetail:
    'Allow Orvo Bot to use a security key (such as a YubiKey) connected to your computer. You’ll be asked to approve each use.',
  securityKeysUnsupported: "Security keys from Orvo Bot's computer aren't supported on this platform yet",

  passkeysNone: 'No passkeys yet. Add one to approve purchases from this computer.',
  passkeysUnavailable: 'Not available',
  passkeysUnread: 'Couldn’t load your passkeys',
  addPasskey: 'Add passkey',
  passkeyAdded: 'Added {date}',
  passkeyUsed: 'Added {date}, last used {used}',
  remove: 'Remove',
  removePasskey: 'Remove {name}',
  removePasskeyTitle: 'Remove this passkey?',
  removePasskeyDetail:
    'Orvo Bot can no longer use {0} to confirm purchases. You can add a new passkey at any time.',
  passkeyNotRemoved: "Couldn't remove this passkey. Try again.",

  import: { text: 'Import', context: 'section of the settings' },
  startImport: 'Start Import',

  unifiedPlan: 'Move to the new unified plans',
  unifiedPlanDetail:
    'The new unified plans bring Mivren, Orvo, and Orvo Bot together on one plan, with more usage across products and simpler billing. Switch in your browser in a few steps.',
  seePlans: 'See Plans',
  mergeDelayed: 'Your account merge is taking longer than usual',
  mergeDelayedDetail:
    "This account is part of a unification you already paid for, and moving its data is taking longer than expected. You don't need to pay again. Contact support if you need help.",
  contactSupport: 'Contact Support',
  merging: 'Your accounts are being merged',
  mergingDetail:
    "This account is part of a unification you already paid for. Its data is being transferred to the Mivren account you unified. You don't need to pay again.",
});
