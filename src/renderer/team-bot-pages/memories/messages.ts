import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  ownMemories: 'Remembered about you',
  noOwnMemories: 'Nothing remembered about you yet',
  shareWithTeam: 'Share with the team',
  isShared: 'Shared',
  hasMemory: 'The team has this memory',
  shared: 'Everyone who uses {name} has this memory now',
  alreadyShared: 'The team had this memory already',
  keptPrivate: 'This memory stays private',
  notShared: 'Couldn’t share this memory. Try again.',
  teamMemories: 'Memories of the team',
  teamMemoryCount: '{count, plural, =0 {None yet} one {# memory} other {# memories}}',
  noTeamMemories: 'Nothing learned for the team yet',
  undated: 'Earlier',
});
