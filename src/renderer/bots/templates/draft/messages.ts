import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Review the template',
  description: 'Others make their own Bot from it. Your chats and secrets are never part of it.',
  name: 'Name',
  instructions: 'Instructions',
  look: 'Look',
  nameMissing: 'Give the template a name.',
  instructionsMissing: 'Say what the Bot should do.',
  saveFailed: 'Couldn’t save the template. Try again.',
  save: 'Save template',
  notNow: 'Not now',
});
