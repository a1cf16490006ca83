import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  permissions: 'Permissions',
  approvals: 'Approvals',
  autoApprovals: 'Auto',
  readOnlyApprovals: 'Read-only',
  readOnlyMeans: 'Orvo Bot runs reads and blocks anything that would make changes',
  savingApprovals: 'Saving…',
  approvalsNotSaved: "Couldn't save. Try again.",
  copyLink: 'Copy link to {title}',
  noResults: 'No results',
  dismiss: 'Dismiss',

  account: 'Account',
  name: 'Name',
  email: 'Email',
  team: 'Team',
  teamDetail: 'The team in whose name you work',
  appearance: 'Appearance',
  theme: 'Theme',
  botColor: 'Bot colour in chat',
  botColorDetail: 'Tints your messages with the colour of the Bot you talk to',
  languageAndRegion: 'Language and region',
  language: 'Language',
  timeZone: 'Timezone',
});
