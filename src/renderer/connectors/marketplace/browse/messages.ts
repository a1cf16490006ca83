import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  headline: 'Connect what you already use',
  viewAll: 'View all',
  showAll: 'Show all {count}',

  featured: { text: 'Featured', context: 'category of plugins' },
  fromYourTeam: 'From your team',
  mailAndCalendar: { text: 'Mail and calendar', context: 'category of plugins' },
  communication: { text: 'Communication', context: 'category of plugins' },
  filesAndNotes: { text: 'Files and notes', context: 'category of plugins' },
  productivity: { text: 'Work and projects', context: 'category of plugins' },
  money: { text: 'Money', context: 'category of plugins' },
  home: { text: 'Home', context: 'category of plugins' },
  travel: { text: 'Travel', context: 'category of plugins' },
  developerTools: { text: 'Code', context: 'category of plugins' },
  security: { text: 'Security', context: 'category of plugins' },
  otherBots: 'Bots that others made',
  comesWithBots: 'Comes with every Bot',
  thisMac: 'This Mac',
  skills: 'Skills',
  fromTemplate: 'From a template',

  add: 'Add',
  addNamed: 'Add {name}',
  adding: 'Adding',
  fromMarketplace: 'From {name}',
  tools: '{count, plural, one {# tool} other {# tools}}',
  accountsAndTools:
    '{accounts, plural, one {# account} other {# accounts}}, {tools, plural, one {# tool} other {# tools}}',

  setUp: 'Set up {name}',
});
