import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  moreActions: 'More actions',
  copyConversationId: 'Copy conversation ID',
  copyRequestId: 'Copy request ID',
  showNudges: 'Show what was handed over',

  voiceCall: 'Voice call',
  brokenOff: 'Cut off',
  brokenOffAfter: '{length} · Cut off',
  showTranscript: 'Show the transcript',
  hideTranscript: 'Hide the transcript',
  readingRecord: 'Opening the transcript',
  recordFailed: 'Couldn’t open the transcript',
  tryAgain: 'Try again',
  nothingSaid: 'Nothing was said on this call.',
  handedOver: 'Handed over: {request}',
  cameBack: 'Came back: {answer}',
});
