import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  libraryFailed: 'Couldn’t load your skills',
  skillsFailed: 'Couldn’t load the skills',
});
