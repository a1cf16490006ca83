import { type Editor, Extension } from '@tiptap/core';
import { keydownHandler } from '@tiptap/pm/keymap';
import { Plugin, TextSelection } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { noteUnusedEscape } from '../../platform/input/unusedEscape.ts';
import { takeMarkKey } from './formattingActions.ts';
import { type NormalizedToolbarAction, runToolbarAction } from './toolbarAction.ts';

export const FOCUS_KEY = { keybinding: 'Alt-F10', ariaKeyShortcuts: 'Alt+F10' };

export const hasTextSelected = ({ state: { selection } }: Editor): boolean =>
  selection instanceof TextSelection && !selection.empty;

type Handler = ReturnType<typeof keydownHandler>;

export interface ShownTooltip {
  /** Returns whether it could. */
  takeFocus(): boolean;
  hide(): void;
}

/**
 * While text is selected, the toolbar's actions answer their keys. One key leads into the toolbar, and Escape takes it away,
 * since it covers the line above.
 */
export const selectionTooltipKeybindings = (
  actionsFor: (editor: Editor) => readonly NormalizedToolbarAction[],
  shownTooltip: () => ShownTooltip | null,
) =>
  Extension.create({
    name: 'selectionTooltipKeybindings',
    // Comes before the keys that the marks bring themselves, which move the selection.
    priority: 1000,
    addProseMirrorPlugins() {
      const { editor } = this;
      let known: { actions: readonly NormalizedToolbarAction[]; handle: Handler } | null = null;
      const handlerFor = (actions: readonly NormalizedToolbarAction[]): Handler => {
        if (known?.actions === actions) return known.handle;
        const bindings = actions.flatMap((action) =>
          action.keybinding
            ? [
                [
                  action.keybinding.input,
                  () => hasTextSelected(editor) && runToolbarAction(action, editor, 'keyboard'),
                ] as const,
              ]
            : [],
        );
        const handle = keydownHandler({
          [FOCUS_KEY.keybinding]: () => shownTooltip()?.takeFocus() ?? false,
          ...Object.fromEntries(bindings),
        });
        known = { actions, handle };
        return handle;
      };
      const handleKeyDown = (view: EditorView, event: KeyboardEvent): boolean => {
        if (event.key === 'Escape') {
          const tooltip = shownTooltip();
          tooltip?.hide();
          if (tooltip) return true;
          if (editor.isEditable) noteUnusedEscape(event);
        }
        if (handlerFor(actionsFor(editor))(view, event)) return true;
        // A user who tries to format what they can only read must not set off something else.
        return !editor.isEditable && takeMarkKey(view, event);
      };
      return [
        new Plugin({
          props: {
            // Text that can't be edited gets keys only where it can have the focus. Tab stops there only if there are
            // actions.
            attributes(): Record<string, string> {
              if (editor.isEditable) return {};
              return { tabindex: actionsFor(editor).some(({ hidden }) => !hidden) ? '0' : '-1' };
            },
            handleKeyDown,
            handleDOMEvents: {
              // The editor itself ignores keys when it can't be edited.
              keydown(view, event) {
                if (editor.isEditable || !handleKeyDown(view, event)) return false;
                event.preventDefault();
                return true;
              },
            },
          },
        }),
      ];
    },
  });
