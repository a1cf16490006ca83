import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  tabs: 'What to set up',
  tools: 'Tools',
  memories: 'Memories',
  automations: 'Routines',
  analytics: 'Usage',
  lead: 'Everyone who uses {name} can use what it has.',

  access: 'Accounts',
  carried: 'What it has',
  skills: 'Skills',
  skillsDetail: 'How the Bot does things',
  files: 'Files',
  filesDetail: 'Documents that it knows by heart',
  plugins: 'Plugins',
  pluginsDetail: 'Services and servers that it works with',
  secrets: 'Secrets',
  secretsDetail: 'Keys for its servers; nobody can read them',

  usageFailed: 'Couldn’t load the usage',
  noUsage: 'Nobody has used this Bot yet',
  messages: 'Messages',
  peoplePerDay: 'People per day',
  peoplePerWeek: 'People this week',
  timeSaved: 'Time saved',
  lastDays: '{count, plural, one {The last day} other {The last # days}}',
  inTheLastWeek: 'In the last seven days',
  onAverage: '{count, plural, one {On the last day} other {On average over the last # days}}',
  sinceTheStart: 'Since it began',
});
