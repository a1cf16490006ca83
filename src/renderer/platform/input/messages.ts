import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

/** The keys that are labelled otherwise on the keyboards of other languages. */
export const keyText = defineMessages({
  ctrl: { text: 'Ctrl', context: 'a key' },
  shift: { text: 'Shift', context: 'a key' },
  space: { text: 'Space', context: 'a key' },
});
