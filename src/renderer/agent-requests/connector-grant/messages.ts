import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Let this Bot use {server}?',
  body: 'It will act as you in {server}, with the access that you have there.',
  allow: 'Allow',
  allowing: 'Allowing',
  skip: { text: 'Skip', context: 'a request' },
  moreAnswers: 'More ways to allow',
  'always-this-bot': 'Always allow for this Bot',
  'always-all-team-bots': 'Always allow for all Team Bots',
  'allow-in-channel': 'Allow in this chat',
  allowed: 'Allowed',
  allowedThisBot: 'Always allowed for this Bot',
  allowedTeamBots: 'Always allowed for all Team Bots',
  allowedInChannel: 'Allowed in this chat',
  skipped: 'Skipped',
});
