import { Extension } from '@tiptap/core';

/**
 * Redoes, or does nothing. If there were nothing to redo, a keymap would go on to the key without Shift, which undoes,
 * whenever the letter comes in lower case, as with Caps Lock.
 */
export const RedoKey = Extension.create({
  name: 'redoKey',
  priority: 200,
  addKeyboardShortcuts: () => ({
    'Shift-Mod-z'({ editor }) {
      editor.commands.redo();
      return true;
    },
  }),
});
