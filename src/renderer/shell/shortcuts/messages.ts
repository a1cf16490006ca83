import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  keyboardShortcuts: 'Keyboard shortcuts',
  or: 'or',
  general: 'General',
  chats: 'Chats',
  navigation: 'Navigation',
  writing: { text: 'Writing', context: 'heading of the shortcuts for messages' },
  window: 'Window',

  search: 'Search and commands',
  toggleSidebar: 'Toggle sidebar',
  unreadOnly: 'Show only unread Bots',
  find: 'Find in this chat',
  previousChat: 'Previous chat',
  nextChat: 'Next chat',
  switchChats: 'Switch between chats',
  switchChatsHint: 'Let go of Control to open',
  chatByNumber: 'Go to one of the first nine chats',
  back: 'Back',
  forward: 'Forward',
  send: 'Send',
  newLine: 'New line',
  zoom: 'Zoom in or out',
  resetZoom: 'Actual size',
  fullScreen: 'Full screen',
  quit: 'Quit',
});
