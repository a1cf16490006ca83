import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  newTask: 'New task',
  newTaskFor: 'New task for {name}',
  pickBot: 'Bot for the task',
  botGone: 'The Bot for this task is no longer here. Choose another.',
  notSent: 'Couldn’t send the task to {name}',
});
