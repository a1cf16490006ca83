import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  teach: 'Teach a task',
  finish: 'Finish recording',
  discard: 'Discard',
  discardTitle: 'Discard this recording?',
  recording: 'Your Bots’ computer is being recorded',
  recordingOf: '{name}’s computer is being recorded',
  recordingDetail: 'Recording continues until you finish or discard it.',
  failed: 'Couldn’t do that with the recording. Try again.',
});
