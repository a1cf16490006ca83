import { Extension } from '@tiptap/core';

/**
 * Redoes, and else does nothing: a keymap that finds nothing to redo goes on to the key without Shift, which undoes,
 * whenever the letter comes as a small one, as with Caps Lock.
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
