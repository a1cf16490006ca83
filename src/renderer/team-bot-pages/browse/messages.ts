import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Team Bots',
  lead: 'All the Bots your team shares. Add the ones you want to your sidebar.',
  search: 'Search Bots and people',
  recommended: 'Recommended',
  popular: 'More',
  nothing: 'No team Bots yet',
  nothingHint: 'Bots that your team shares with you show up here.',
  noMatch: 'No matching Bots',
  noMatchHint: 'Try another name, or the name of whoever made the Bot.',
  failed: 'Couldn’t load the team’s Bots',
  tryAgain: 'Try again',
  notSaved: "Couldn't save. Try again.",
  openChat: 'Open chat',
  byYou: 'Shared by you',
  byOwner: 'Shared by {name}',
  connectors: 'Works with',
  noConnectors: 'No connectors',
  skills: 'Skills',
  noSkills: 'No skills yet',
});
