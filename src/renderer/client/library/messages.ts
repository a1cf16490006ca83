import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  pagesFailed: 'Couldn’t load these pages',
  teamPagesFailed: 'Couldn’t load your team’s pages',
  docsFailed: 'Couldn’t load these documents',

  // Documents whose pages were closed before they were saved
  notSaved: 'Couldn’t save “{title}”',
  untitledNotSaved: 'Couldn’t save a document',
  isKept: 'What you wrote is kept on this computer.',
  retry: 'Try again',
  isRefused:
    'It was deleted, or you can no longer edit it. What you wrote is kept on this computer until you copy it.',
  isInvalid: '{reason} What you wrote is kept on this computer until you copy it.',
  copyText: 'Copy text',
  textCopied: 'Your text is copied',
  copyFailed: 'Couldn’t copy your text',
});
