import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  quickChat: 'Quick Chat',
  openByShortcut: 'Open Quick Chat with a keyboard shortcut',
  openByShortcutDetail: 'Message your main Bot from any app, even when the Orvo Bot window is closed',
  unsupported: 'This desktop doesn’t let apps use system-wide shortcuts.',
  shortcut: 'Shortcut',
  changeShortcut: 'Change shortcut',
  pressKeys: 'Press the keys you want, or Esc to keep the old ones',
  needsModifier: 'Use Ctrl, Alt or Super together with another key',
  isTaken: 'Another app is using this shortcut. Choose a different one.',
  notSaved: "Couldn't save. Try again.",
});
