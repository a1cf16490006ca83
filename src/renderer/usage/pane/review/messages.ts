import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  reviewTitle: 'Wondering where it goes?',
  reviewDetail: 'One of your Bots can look at what uses the most, and suggest how to use less',
  reviewButton: 'Review my usage',
  reviewPrompt: "What's using the most, and how could my Bots and routines use less?",
  reviewSkill: 'Usage Review',
  reviewNotSent: 'Couldn’t ask your Bot. Try again.',
  reviewName: 'Review my usage',
});
