import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  introTitle: 'Introducing your primary Bot',
  intro: 'Your main point of contact. It checks in proactively and coordinates work with your other Bots.',
  create: 'Create primary Bot',
  choose: 'Choose a primary Bot',
  creating: 'Creating',
  saving: 'Saving',
  confirm: { text: 'Choose', context: 'this Bot as the primary one' },
  back: { text: 'Back', context: 'to the step before' },
  noTeamBots: 'Team Bots can’t be a primary Bot',
  noBots: 'None of your Bots can be your primary Bot. Create one instead.',
  notSet: 'Couldn’t set the primary Bot',
  notCreated: 'Couldn’t create the primary Bot',
});
