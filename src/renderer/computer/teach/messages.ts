import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  teach: 'Teach a task',
  finish: 'Finish recording',
  discard: 'Discard',
  failed: 'Couldn’t do that with the recording. Try again.',
});
