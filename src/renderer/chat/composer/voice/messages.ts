import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  recordingMemo: 'Recording voice memo',
  transcribing: 'Transcribing voice input…',
  dictate: 'Dictate',
  stopDictating: 'Stop dictating',
});
