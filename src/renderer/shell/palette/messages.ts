import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  palette: 'Search and commands',
  placeholder: 'Search Bots, messages and commands',
  results: 'Results',
  back: 'Back',
  nothingFound: 'Nothing found',
  searching: 'Searching…',
  current: 'Current',
  all: 'All',

  bots: 'Bots and chats',
  actions: 'Actions',
  settings: 'Settings',
  developer: 'Developer',
  messages: 'Messages',
  files: 'Files',
  links: 'Links',

  group: 'Group',
  teamBot: 'Team Bot',
  bot: 'Bot',
  action: 'Action',
  message: 'Message',
  file: 'File',
  link: 'Link',

  sharedBy: 'Shared by {owner}',
  sharedWithTeam: 'Shared with your team',
  yoursInGroup: 'You in {chat}',
  theirsInGroup: 'In {chat}',
  yoursToBot: 'You to {chat}',
  theirs: 'From {chat}',

  searchOlder: 'Search older messages',
  searchOlderAfterMiss: 'Nothing in recent messages. Search older ones',
  searchingOlder: 'Searching older messages…',
  onlyRecent: 'Only recent messages were searched',
  onlyRecentMiss: 'Nothing in recent messages',
  searchFailed: 'Couldn’t search your messages. Try again',
});
