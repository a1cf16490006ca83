import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  starting: 'Starting',
  storageFailed: 'Couldn’t open what the app keeps on this computer',
  storageFailedDetail: 'Nothing was changed. Your chats are safe.',
  tryAgain: 'Try again',

  bots: { text: 'Bots', context: 'heading of the list' },
  loadingBots: 'Loading your Bots',
  new: { text: 'New', context: 'a Bot that nobody has written to yet' },
  working: 'Working',
  waitsForYou: 'Waits for you',
  unread: 'Unread',
  sentFiles: '{count, plural, one {Sent a file} other {Sent # files}}',

  noBots: 'No Bots yet',
  noBotsDetail: 'Yours will wait for you here.',
  botsFailed: 'Couldn’t load your Bots',
  botsFailedDetail: 'Your chats are safe, and so is what you wrote. The app keeps trying.',
  chooseBot: 'Choose a Bot to talk to',

  account: 'Account',
  accounts: 'Accounts',
  addAccount: 'Add account',
  signOut: 'Sign out',
  addInBrowser: 'Continue in your browser',
  addInBrowserDetail: 'Once you’re signed in there, this window changes to that account.',
  accountNotAdded: 'The account wasn’t added',
});
