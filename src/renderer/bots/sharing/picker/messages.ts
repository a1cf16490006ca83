import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  addPeople: 'Add people or groups',
  candidates: 'People and groups you can add',
  onTheTeam: 'On the team',
  people: 'People',
  groups: 'Groups',
  teams: 'Other teams',
  organization: 'Organization',
  memberCount: '{count, plural, one {# member} other {# members}}',
  wholeTeam: 'Everyone on this team',
  wholeOrganization: 'Everyone in your organization',
  nobodyFound: 'Nobody found',
  nobodyLeft: 'There’s nobody left to add',
  searching: 'Looking for people…',
  searchFailed: 'Couldn’t look for people.',
  tryAgain: 'Try again',
});
