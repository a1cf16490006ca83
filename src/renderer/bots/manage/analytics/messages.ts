import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  analytics: 'Analytics',
  failed: 'Couldn’t load the analytics',
  loading: 'Loading…',
  noUsage: 'Nobody has used this Bot yet',
  range: 'Period',
  days: '{count, plural, one {# day} other {# days}}',
  lastDays: '{count, plural, one {Last day} other {Last # days}}',
  messages: 'Messages',
  messageCount: '{count, plural, one {# message} other {# messages}}',
  timeSaved: 'Time saved',
  timeSavedSoFar: '{time} saved so far',
  aboutTimeSaved: 'How time saved is counted',
  timeSavedExplained:
    'An estimate of how long each finished piece of work would have taken by hand, added up over the period.',
  topUsers: 'Top users',
  topUsersOfDays: '{count, plural, one {Top users of the last day} other {Top users of the last # days}}',
  you: 'You',
  owner: 'Owner',
  manager: 'Manager',
  collaborator: 'Collaborator',
  external: 'Outside the team',
});
