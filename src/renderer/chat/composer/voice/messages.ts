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
  microphoneMenu: 'More microphone options',
  recordMemo: 'Record a voice memo',
  microphone: 'Microphone',
  systemMicrophone: 'System Default',
  refused: 'Microphone access denied. Please enable microphone permissions in your system settings.',
  missing: 'No microphone found. Please connect a microphone and try again.',
  busy: 'Your microphone is busy. Another program may be using it. Close that program, then try again.',
  failed: 'An error occurred with voice input. Please try again.',
});
