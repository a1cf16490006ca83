import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  ok: 'OK',
  renameRefused: 'Couldn’t rename this Bot',
  notSaved: "Couldn't save. Try again.",
  notMadeMain: 'Couldn’t change your main Bot',
  notOpened: 'Couldn’t open the window',
  copied: 'Copied',
  notCopied: 'Couldn’t copy',
  replaceMain: 'Replace your main Bot',
  replaceMainDetail: '{name} stays in your list, with its conversation.',
  mainStays: 'Choose another main Bot first.',
  newMain: 'New main Bot',
  replace: 'Replace',
});
