import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  voiceChat: 'Voice chat',
  voice: 'Voice',
  voices: 'Voices',
  defaultVoice: 'Default',
  speed: 'Speed',
  speedOf: '{speed}×',
  language: 'Language',
  autoLanguage: 'Auto-detect',
  notSaved: "Couldn't save. Try again.",
  playPreview: 'Play the {label} preview',
  stopPreview: 'Stop the {label} preview',
  usedBy: 'Also {names}',
});
