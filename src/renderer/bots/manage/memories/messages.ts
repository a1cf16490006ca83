import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  learnedRules: 'Learned rules',
  noLearnedRules: 'Nothing learned for the team yet',
  peopleMemories: 'Remembered about you',
  noPeopleMemories: 'Nothing remembered about you yet',
});
