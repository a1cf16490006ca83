import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Background tasks of {name}',
  close: 'Close the background tasks',
  empty: 'Nothing is running in the background',
  readFailed: 'Couldn’t load the background tasks',
  backgroundTask: 'Background task',
  backgroundCommand: 'Background command {id}',
  cloudAgent: 'Cloud agent {id}',
});
