import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  resizeThread: 'Resize thread',

  noBots: 'Make a Bot to start talking',
  noBotsDetail: 'Your chat with it opens here.',
  chooseBot: 'Choose a Bot to talk to',
  chatGone: 'This chat isn’t available',
  chatGoneDetail: 'Its Bot belongs to another account, or was deleted.',
  closeWindow: 'Close window',
  signOut: 'Sign out',
});
