import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  marketplace: 'Marketplace',
  chats: { text: 'Chats', context: 'title of the sidebar' },
  search: 'Search',
  newBot: 'New Bot',
  newChat: 'New chat',
  newGroupChat: 'New group chat',
  browseTeamBots: 'Browse team Bots',
  toggleCompact: 'Toggle compact sidebar',
  showSidebar: 'Show sidebar',
  expand: 'Expand sidebar',
  collapse: 'Collapse sidebar',
  resize: 'Resize sidebar',
  unreadOnly: 'Showing unread only',
  showAll: 'Show all',
  creatingNamed: 'Creating {name}',
  creating: 'Creating…',

  loadingBots: 'Loading your Bots',
  noBots: 'No Bots yet',
  noBotsDetail: 'The ones you make will show up here.',
  listFailed: 'Your list isn’t up to date',
  listFailedDetail: 'Some Bots may be missing until the app reconnects.',
  connecting: 'Connecting to your computer…',
  notSetUp: 'Your computer isn’t set up',
  notSetUpDetail:
    'Orvo Bot can’t set up a computer for this account yet. Setup starts automatically once this account has access.',
  retry: 'Retry',
  teamBlocked: 'Access blocked for this team',
  teamBlockedNamed: "Orvo Bot isn't set up for {teamName}. An admin needs to finish setup.",
  teamBlockedDetail: "Orvo Bot isn't set up for this team. An admin needs to finish setup.",
  switchBack: 'Switch back to {previousTeamName}',
  recoverDetail:
    'If it doesn’t come back on its own, recover it. Your files and logins are kept, but installed apps and packages are removed.',
  recover: 'Recover computer',
  recovering: 'Recovering…',

  selectedCount: '{count} selected',
  deleteSelected: 'Delete selected',
  deleteSelectedBots: '{selectedCount, plural, one {Delete selected Bot} other {Delete # selected Bots}}',
  clearSelection: 'Clear selection',
});

export const computerAsleepMessages = defineMessages({
  title: 'Your Bots’ computer is asleep',
  detail: 'It wakes up when you write to a Bot.',
});
