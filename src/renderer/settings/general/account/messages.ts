import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  teammates: 'Teammates',
  teammatesDetail: 'Bring others into your team, by email or by a link.',
  inviteTeammates: 'Invite teammates',
  changePhoto: 'Change photo…',
  photoTitle: 'Your photo',
  cancel: 'Cancel',
  save: 'Save',
  copyEmail: 'Copy email address',
  signOut: 'Sign out',

  noTeam: 'No team',
  teamsUnread: 'Couldn’t load your teams',
});
