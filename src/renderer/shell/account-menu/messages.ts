import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  account: 'Account',
  accounts: 'Accounts',
  inviteTeammates: 'Invite teammates',
  addAccount: 'Add account',
  settings: 'Settings',
  weeklyUsage: 'Weekly usage',
  usageResets: 'Resets {date}',
  sendFeedback: 'Send feedback',
  addInBrowser: 'Continue in your browser',
  addInBrowserDetail: 'Once you’re signed in there, this window switches to that account.',
  accountNotSwitched: 'Couldn’t switch accounts',
});
