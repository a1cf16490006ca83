import { type Editor, Extension } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';
import { noteUnusedEscape } from '../../../platform/input/unusedEscape.ts';
import { isComposingKey } from '../../../platform/input/composingKey.ts';
import { isSendKey } from '../../../platform/input/sendKey.ts';
import type { PromptEditorOptions } from './editorOptions.ts';
import { liftLine, lineAround } from './liftLine.ts';

/** Leaves the list when the caret is at the start of a line; with `isEmptyOnly`, only when that line is empty. */
function leaveList({ state, view }: Editor, { isEmptyOnly }: { isEmptyOnly: boolean }): boolean {
  const { empty, from, $from } = state.selection;
  if (!empty || $from.depth < 2) return false;
  const { start, end } = lineAround(state, from);
  return from === start && (!isEmptyOnly || from === end) && liftLine(state, from, view.dispatch);
}

/** Every line is a paragraph, so that a list can begin on any of them. */
const breakLine = (editor: Editor) =>
  leaveList(editor, { isEmptyOnly: true }) ||
  editor.commands.splitListItem('listItem') ||
  editor.commands.splitBlock();

export const promptKeys = (options: () => PromptEditorOptions) =>
  Extension.create({
    name: 'promptKeys',
    // Below the menus, which take Enter and Escape first, and above the lists.
    priority: 500,
    addProseMirrorPlugins() {
      const { editor } = this;
      const handleKeyDown = (_view: unknown, event: KeyboardEvent) => {
        if (isComposingKey(event)) return false;
        if (event.key === 'Escape') {
          const isUsed = options().onEscape?.() ?? false;
          if (!isUsed) noteUnusedEscape(event);
          return isUsed;
        }
        if (event.key === 'Backspace')
          return editor.commands.undoInputRule() || leaveList(editor, { isEmptyOnly: false });
        if (!isSendKey(event)) return event.key === 'Enter' && breakLine(editor);
        options().onSubmit?.();
        return true;
      };
      // On keyboards with the slash on the 7, the editor would turn the line into a list for this key, and the
      // shortcuts wouldn't show.
      const keydown = (_view: unknown, { key, ctrlKey, metaKey }: KeyboardEvent) =>
        key === '/' && (ctrlKey || metaKey);
      return [new Plugin({ props: { handleKeyDown, handleDOMEvents: { keydown } } })];
    },
  });
