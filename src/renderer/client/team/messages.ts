import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  notSwitched: "Couldn't switch teams. Try again.",
  notAMember: 'You’re no longer a member of this team',
  notAMemberDetail: 'Ask its admin to invite you again.',
  teamClosed: 'This team isn’t available in Orvo Bot',
  teamClosedDetail: 'Its admin can give it access.',
  superseded: 'Another team was chosen in the meantime',
  departed: 'The account changed in the meantime',
  inviteLinkUnread: 'Couldn’t get the invite link.',
  teamChanged: 'Your team has changed',
  leftTeam: 'Your team is no longer available in {product}, so you’re continuing without one.',
  leftNamedTeam: '{fromTeamName} is no longer available in {product}, so you’re continuing without a team.',
  movedTeam: 'Your team is no longer available in {product}, so you now work in {toTeamName}.',
  movedNamedTeam: '{fromTeamName} is no longer available in {product}, so you now work in {toTeamName}.',
});
