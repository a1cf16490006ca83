import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  accessLost: 'You no longer have access to {name}.',
  accessLostUnnamed: 'You no longer have access to this Bot.',
  pinsRefused: 'Your pinned Bots couldn’t be saved.',
  discardTitle: 'Discard your changes?',
  discard: 'Discard',
  managementLost: 'You no longer manage {name}.',
  groupLost: 'You’re no longer in “{name}”',
  notSaved: 'What you wrote wasn’t saved',
  copyText: 'Copy text',
  copyFailed: 'Couldn’t copy your text',
  close: 'Close',
});
