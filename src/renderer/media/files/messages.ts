import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  nameAndNumber: '{name} ({number})',
  kindAndSize: '{kind} · {size}',
  file: 'File',
  link: 'Link',
  downloadFailed: 'Couldn’t download {name}',
  waking: 'Waking your computer…',
});
