import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  recordingMemo: 'Recording voice memo',
  transcribing: 'Transcribing voice input…',
  dictate: 'Dictate',
  listening: 'Listening',
  stopDictating: 'Stop dictating',
  stopRecording: 'Stop recording',
  onCall: 'You’re on a call',
  speakThenSend: 'Speak, then send',
  microphoneMenu: 'More for the microphone',
  recordMemo: 'Record a voice memo',
  microphone: 'Microphone',
  systemMicrophone: 'The system’s choice',
  refused: 'Microphone access denied. Please enable microphone permissions in your system settings.',
  missing: 'No microphone found. Please connect a microphone and try again.',
  busy: 'Your microphone is busy. Another program may be using it: close it there and try again.',
  failed: 'An error occurred with voice input. Please try again.',
});
