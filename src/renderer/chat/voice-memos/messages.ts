import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  readAloud: 'Read aloud',
  stopReading: 'Stop reading aloud',
  voiceMemo: 'Voice memo',
  play: 'Play voice memo',
  pause: 'Pause voice memo',
  preparing: 'Preparing voice memo',
  abridged: 'Only the first part plays aloud. Show the transcript for the rest.',
  playbackSpeed: 'Playback speed {playbackRate}x',
  rate: '{playbackRate}×',
  showTranscript: 'Show transcript',
  hideTranscript: 'Hide transcript',
  failed: 'Couldn’t make the audio',
  tryAgain: 'Try again',
  dictating: 'Stop dictating to listen',
  onCall: 'You’re on a call',
});
