import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  reactionRefused: 'Your reaction was refused.',
  reactionUnanswered: 'Your reaction may not have been saved. Check your connection.',
});
