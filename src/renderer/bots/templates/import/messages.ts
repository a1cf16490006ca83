import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  opening: 'Opening the template',
  add: 'Add Bot',
  adding: 'Adding…',
  cancel: 'Cancel',
  close: 'Close',
  caution: 'You get your own Bot, which follows what its author wrote. Its routines start paused.',
  notFound: 'This template is gone',
  notFoundHint: 'It was deleted, or hasn’t been published yet.',
  denied: 'This template is for another team',
  deniedHint: 'Ask its author to open the link to anyone.',
  unusable: 'This template can’t be opened',
  unusableHint: 'It may need a newer version of the app.',
  failed: 'Couldn’t open the template',
  failedHint: 'Check your connection, and try again.',
  addFailed: 'Couldn’t add the Bot. Try again.',
  lookAgain: 'The template may have changed. Look it over, and add it again.',
  setupFailed: 'Couldn’t send {name} its setup.',
});
