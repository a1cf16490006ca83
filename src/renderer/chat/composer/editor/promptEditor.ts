import { Editor } from '@tiptap/core';
import { closeHistory } from '@tiptap/pm/history';
import { EditorState, Selection, TextSelection } from '@tiptap/pm/state';
import type { PromptContent } from '../../../client/rich-text/promptDocument.ts';
import { createPromptMenus } from '../menus/promptMenus.ts';
import { PROGRAMMATIC } from '../menus/suggestionMenu.ts';
import { createChipViews } from './chipNodeViews.tsx';
import { createDictatedWords } from './dictationAtCaret.ts';
import type { PromptEditorHandle, PromptEditorOptions } from './editorOptions.ts';
import { promptExtensions } from './extensions.ts';
import { contentOfDocument, documentOfContent, positionOfOffset } from './seeding.ts';

export type PromptEditor = ReturnType<typeof createPromptEditor>;

/** Makes the element an editor. `options` gives the owner's latest. */
export function createPromptEditor(element: HTMLElement, options: () => PromptEditorOptions) {
  const chips = createChipViews();
  const { coordinator, menus, plugins: menuPlugins } = createPromptMenus(options(), element);
  const editor: Editor = new Editor({
    element: { mount: element },
    extensions: promptExtensions(options, { chips, menuPlugins }),
    injectCSS: false,
    coreExtensionOptions: { clipboardTextSerializer: { blockSeparator: '\n' } },
    onUpdate: () => options().onChange(read()),
  });
  const { view, schema } = editor;

  const read = () => contentOfDocument(view.state.doc);
  // Not the editor's own command, which waits for a frame and would lose the keys typed until then.
  const focusEnd = () => {
    view.dispatch(view.state.tr.setSelection(Selection.atEnd(view.state.doc)).scrollIntoView());
    view.focus();
  };
  /** The owner knows of this content, and isn't told. It can be undone, in one step. */
  const replace = (content: PromptContent) => {
    const { tr, doc } = view.state;
    tr.replaceWith(0, doc.content.size, documentOfContent(schema, content).content);
    tr.setSelection(Selection.atEnd(tr.doc)).setMeta('preventUpdate', true).setMeta('preventAutolink', true);
    view.dispatch(closeHistory(tr).setMeta(PROGRAMMATIC, true));
    view.dispatch(closeHistory(view.state.tr));
    if (!options().isFocusElsewhere?.()) focusEnd();
  };
  const whileAlive =
    <Args extends unknown[]>(act: (...args: Args) => void) =>
    (...args: Args) => {
      if (!editor.isDestroyed) act(...args);
    };

  const handle: PromptEditorHandle = {
    dictated: createDictatedWords(view),
    focus: whileAlive(() => {
      if (view.hasFocus()) view.dispatch(view.state.tr.scrollIntoView());
      else focusEnd();
    }),
    focusEnd: whileAlive(focusEnd),
    leave: whileAlive(() => view.dom.blur()),
    isInert: () => editor.isDestroyed || element.closest('[inert]') !== null,
    isComposing: () => !editor.isDestroyed && view.composing,
    isVoiceSessionActive: () => options().isVoiceSessionActive?.() ?? false,
    restore: whileAlive(replace),
    clearConsumed: whileAlive((sent) => {
      // Its plain text needn't be the editor's own: a seed or an earlier version may have written it.
      const { prompt } = contentOfDocument(documentOfContent(schema, sent));
      if (read().prompt.trim() !== prompt.trim()) return;
      replace({ prompt: '' });
      options().onChange(read());
    }),
    insertQuote(quote) {
      if (editor.isDestroyed || !schema.nodes.quoteReference) return false;
      view.focus();
      const { tr } = view.state;
      tr.replaceSelectionWith(schema.node('quoteReference', { quote })).insertText(' ');
      view.dispatch(closeHistory(tr).scrollIntoView());
      return true;
    },
    insertText: whileAlive((text) => {
      focusEnd();
      view.dispatch(view.state.tr.insertText(text).scrollIntoView());
    }),
    paste: whileAlive((event) => {
      focusEnd();
      const html = event.clipboardData?.getData('text/html');
      if (html) view.pasteHTML(html, event);
      else view.pasteText(event.clipboardData?.getData('text/plain') ?? '', event);
    }),
  };

  return {
    handle,
    chips,
    coordinator,
    menus,
    /** A new state, and so a new history: undo must never bring another chat's draft. */
    seed() {
      const content = options().getInitialContent();
      const doc = documentOfContent(schema, content);
      const offsets = options().getInitialSelection?.();
      const at = (offset: number) =>
        doc.resolve(Math.min(positionOfOffset(content.prompt, offset), doc.content.size));
      const selection = offsets
        ? TextSelection.between(at(offsets.start), at(offsets.end))
        : Selection.atEnd(doc);
      view.updateState(EditorState.create({ doc, selection, plugins: view.state.plugins }));
      if (options().continuesTyping?.()) for (const menu of menus) menu.begin(view);
    },
    /** Focuses the editor and leaves the caret where it is. */
    takeFocus: () => view.focus(),
    /** Reads the label and the placeholder again. */
    refresh: () => view.updateState(view.state),
    destroy: () => editor.destroy(),
  };
}
