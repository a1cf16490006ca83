import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Publish this Bot to your team?',
  body: 'Everyone on your team will be able to find it and talk to it.',
  secrets: 'It will use these secrets on their behalf:',
  publish: 'Publish',
  publishing: 'Publishing',
  cancel: 'Not now',
  not_owner: 'Only the Bot’s owner can confirm this.',
  off: 'To confirm, answer the Bot in the chat.',
  confirmed: 'Publishing confirmed',
  declined: 'Not published',
  answeredBelow: 'Answered below',
  answeredElsewhere: 'This is being answered in another window.',
  undelivered: 'Your answer hasn’t arrived yet',
  subject: 'Publish this Bot',
});
