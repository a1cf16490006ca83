import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  bots: { text: 'Bots', context: 'heading of the list' },
  chats: { text: 'Chats', context: 'title of the sidebar' },
  pinned: { text: 'Pinned', context: 'heading of the pinned Bots' },
  otherBots: 'Other Bots',
  hiddenBots: 'Hidden Bots',
  search: 'Search',
  newBot: 'New Bot',
  newChat: 'New chat',
  newGroupChat: 'New group chat',
  newSection: 'New section',
  mainStays: 'Choose another main Bot first.',
  toggleCompact: 'Toggle compact sidebar',
  expand: 'Expand sidebar',
  collapse: 'Collapse sidebar',
  resize: 'Resize sidebar',
  unreadOnly: 'Showing unread only',
  showAll: 'Show all',
  moreUnread: '{count} unread',
  moreUnreadAbove: '{count} unread above',
  moreUnreadBelow: '{count} unread below',
  emptySection: 'Drag Bots here',

  new: { text: 'New', context: 'a Bot that nobody has written to yet' },
  main: { text: 'Main', context: 'tag of the main Bot' },
  working: 'Working',
  waitsForYou: 'Waits for you',
  unread: 'Unread',
  selected: { text: 'Selected', context: 'one of several marked Bots' },
  previewOf: 'Preview of {name}',
  draft: 'Draft: {text}',
  outOfReach: 'Its computer can’t be reached right now.',
  members: '{count, plural, one {# member} other {# members}}',
  botName: 'Bot name',
  sectionName: 'Section name',
  creatingNamed: 'Creating {name}',
  creating: 'Creating…',

  loadingBots: 'Loading your Bots',
  noBots: 'No Bots yet',
  noBotsDetail: 'The ones you make will wait for you here.',
  connecting: 'Connecting to your computer…',
  notSetUp: 'Your computer isn’t set up',
  notSetUpDetail:
    'Orvo Bot can’t set up a computer for this account yet. Setup starts automatically once this account has access.',
  listFailed: 'Your list isn’t up to date',
  listFailedDetail: 'Some Bots may be missing until the app gets through again.',
  retry: 'Retry',
  teamBlocked: 'Access blocked for this team',
  teamBlockedNamed: "Orvo Bot isn't set up for {teamName}. An admin needs to finish setup.",
  teamBlockedDetail: "Orvo Bot isn't set up for this team. An admin needs to finish setup.",
  switchBack: 'Switch back to {previousTeamName}',
  recoverDetail:
    'If it doesn’t come back on its own, recover it. Your files and logins are kept, but installed apps and packages are removed.',
  recover: 'Recover computer',
  recovering: 'Recovering…',
  sectionsNotSaved: 'Couldn’t save your sections',
  sectionsNotSavedDetail: 'Your last change was taken back.',

  selectedCount: '{count} selected',
  moveToSection: 'Move to section',
  deleteSelected: 'Delete selected',
  deleteSelectedBots: '{selectedCount, plural, one {Delete selected Bot} other {Delete # selected Bots}}',
  clearSelection: 'Clear selection',

  ok: 'OK',
  renameRefused: 'Couldn’t rename this Bot',
  notSaved: "Couldn't save. Try again.",
  notCreated: 'Couldn’t create the Bot',
  notMadeMain: 'Couldn’t change your main Bot',
  notOpened: 'Couldn’t open the window',
  copied: 'Copied',
  notCopied: 'Couldn’t copy',
  replaceMain: 'Replace your main Bot',
  replaceMainDetail: '{name} stays in your list, with its conversation.',
  newMain: 'New main Bot',
  replace: 'Replace',

  deleteOne: 'Delete {name}?',
  deleteMany: '{count, plural, one {Delete # Bot?} other {Delete # Bots?}}',
  deleteBotDetail:
    'Its conversation and everything it remembers go with it, and it leaves its group chats. This can’t be undone.',
  deleteGroupDetail: 'The group’s conversation goes with it. The Bots in it stay. This can’t be undone.',
  deleteManyDetail:
    '{names} will go, with their conversations and everything they remember. This can’t be undone.',
  others: '{count, plural, one {# other} other {# others}}',
  delete: 'Delete',
  notDeleted: 'Couldn’t delete {names}',
  deleteRefused:
    'It was refused. A main Bot has to be replaced first, and a teammate’s Bot is theirs to delete.',
  deleteFailed: 'Check your connection, then try again.',
});

export const computerAsleepMessages = defineMessages({
  title: 'Your computer is asleep',
  detail: 'It wakes up when you write to a Bot.',
});

export const recoverMessages = defineMessages({
  detail:
    'If it doesn’t come back on its own, recover it. Your files and logins are kept, but installed apps and packages are removed.',
  recover: 'Recover computer',
  recovering: 'Recovering…',
});
