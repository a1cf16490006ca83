import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  removeSectionTitle: 'Remove “{name}”?',
  removeSectionDetail: 'Its Bots move to {AGENTS_SECTION_NAME}. No Bots are deleted.',

  ok: 'OK',
  renameRefused: 'Couldn’t rename this Bot',
  notSaved: "Couldn't save. Try again.",
  notMadeMain: 'Couldn’t change your main Bot',
  notOpened: 'Couldn’t open the window',
  copied: 'Copied',
  notCopied: 'Couldn’t copy',
  replaceMain: 'Replace your main Bot',
  replaceMainDetail: '{name} stays in your list, with its conversation.',
  newMain: 'New main Bot',
  replace: 'Replace',
});
