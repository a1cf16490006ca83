import type { Node } from '@tiptap/pm/model';
import { Plugin } from '@tiptap/pm/state';
import { Decoration, DecorationSet } from '@tiptap/pm/view';
import { type Direction, RIGHT_TO_LEFT_LETTER } from '../../../platform/input/readingDirection.ts';
import type { PromptEditorOptions } from './editorOptions.ts';
import { isEmptyDocument } from './seeding.ts';

export const surfaceClasses = {
  prompt: { paragraph: 'tamb-prompt-paragraph', link: 'tamb-prompt-link', empty: 'tamb-prompt-empty' },
  plain: { paragraph: 'tamb-plain-paragraph', link: 'tamb-plain-link', empty: 'tamb-plain-empty' },
};

/**
 * The direction of the first letter. Not `dir="auto"`, which would go by the names in chips, and is left to right when
 * empty.
 */
function directionOfText(doc: Node): Direction | undefined {
  let letter: string | undefined;
  doc.descendants(({ text }) => {
    letter ??= text?.match(/\p{L}/u)?.[0];
    return letter === undefined;
  });
  if (letter !== undefined) return RIGHT_TO_LEFT_LETTER.test(letter) ? 'rtl' : 'ltr';
}

/** What makes the editable element a text field: its role, name, direction and placeholder. */
export const fieldLookPlugin = (options: () => PromptEditorOptions) =>
  new Plugin({
    props: {
      attributes({ doc }) {
        const { label, placeholder } = options();
        const dir = directionOfText(doc);
        return {
          class: 'tamb-prompt',
          role: 'textbox',
          'aria-multiline': 'true',
          'aria-label': label,
          ...(placeholder && { 'aria-placeholder': placeholder }),
          ...(dir && { dir }),
        };
      },
      decorations({ doc }) {
        const { placeholder, surface } = options();
        if (!placeholder || !isEmptyDocument(doc)) return null;
        const attributes = { class: surfaceClasses[surface].empty, 'data-placeholder': placeholder };
        return DecorationSet.create(doc, [Decoration.node(0, doc.content.size, attributes)]);
      },
    },
  });
