import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  play: 'Play',
  playNamed: 'Play {name}',
  pause: 'Pause',
  pauseNamed: 'Pause {name}',
  mute: 'Mute',
  unmute: 'Unmute',
  seek: 'Seek',
  timeOf: '{time} of {duration}',
  rate: '{playbackRate, plural, other {#}}×',
  playbackSpeed: 'Playback speed {playbackRate, plural, other {#}}x',
  audioFailed: "Couldn't play this audio file",
});
