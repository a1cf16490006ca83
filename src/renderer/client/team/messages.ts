import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  notSwitched: "Couldn't switch teams. Try again.",
  teamChanged: 'Your team has changed',
  leftTeam: 'Your team is no longer available in {product}, so you go on without one.',
  leftNamedTeam: '{fromTeamName} is no longer available in {product}, so you go on without a team.',
  movedTeam: 'Your team is no longer available in {product}, so you now work in {toTeamName}.',
  movedNamedTeam: '{fromTeamName} is no longer available in {product}, so you now work in {toTeamName}.',
});
