import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  share: 'Share',
  shareNamed: 'Share {name}',
  private: 'Private',
  shared: 'Shared',
  audienceOf: '{audience}: who can use {name}',
  unread: 'Couldn’t load who has access.',
  tryAgain: 'Try again',
  teamBot: 'Team Bot',
  privateLine: 'Only you can use it',
  organization: 'Shared with {name}',
  someOrganization: 'Shared with your organization',
  team: 'Shared with {name}',
  someTeam: 'Shared with your team',
  teams: 'Shared with {name} and other teams',
  someTeams: 'Shared with several teams',
  people:
    '{count, plural, =0 {Only you can use it} one {You and # other can use it} other {You and # others can use it}}',
});
