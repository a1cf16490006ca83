import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  noAccess: 'You don’t have access to this Bot',
  noAccessDetail: 'Ask whoever sent the link to share the Bot with you.',
  notInRoster: 'Couldn’t find this Bot',
  notInRosterDetail: 'It may have been deleted, or belong to another account or team.',
  addTeamBot: 'Add {name} to your sidebar?',
  addTeamBotDetail: 'This Bot is shared with your team.',
  add: 'Add',
  makeTeamBot: 'Make a new Team Bot?',
  makeTeamBotDetail: 'A link from outside this app asks to make a Bot for your team.',
  make: 'Make Team Bot',
  noTeamBots: 'Team Bots aren’t available',
  noTeamBotsDetail: 'To make one, you have to be on a team that has them.',
});
