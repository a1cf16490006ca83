import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  changed: 'Your Bot set {label} to {shown}',
  restored: '{label} is back to {restored}',
  opened: 'Your Bot opened {label} for you',
  openedFor: 'Your Bot suggests setting {label} to {shown}',
  wantsToShow: 'Your Bot wants to show you {label}',
  wantsToOpen: 'Your Bot wants to show you something',
  wantsToTalk: '{name} wants to talk to you',
  open: 'Open',
  call: { text: 'Call', context: 'a Bot' },
  notChanged: 'Couldn’t change {label}',
  undo: 'Undo',
  system: { text: 'System', context: 'theme' },
  dark: { text: 'Dark', context: 'theme' },
  light: { text: 'Light', context: 'theme' },
  on: { text: 'On', context: 'a setting' },
  off: { text: 'Off', context: 'a setting' },
});
