import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  libraryFailed: 'Couldn’t load your skills',
  skillsFailed: 'Couldn’t load the skills',
  skillChanged: 'Someone changed this skill in the meantime. Copy your text, and open the skill again.',
});
