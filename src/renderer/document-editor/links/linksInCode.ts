import { Extension } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { Plugin, PluginKey } from '@tiptap/pm/state';
import { Decoration, DecorationSet } from '@tiptap/pm/view';

const LINK = /\[([^\]\n]+)\]\(([^()\s]+)\)/g;
const LABEL = 'ui-inline-code-link-text';
const SYNTAX = 'ui-inline-code-link-syntax';

export interface LinksInCodeOptions {
  shouldLinkify(href: string, text: string): boolean;
  onLinkClick?: ((href: string) => void) | undefined;
}

function decorationsOf(doc: Node, shouldLinkify: LinksInCodeOptions['shouldLinkify']): DecorationSet {
  const found: Decoration[] = [];
  doc.descendants((node, position) => {
    if (!node.text || !node.marks.some(({ type }) => type.name === 'code')) return;
    for (const { index, 0: whole, 1: text = '', 2: href = '' } of node.text.matchAll(LINK)) {
      if (!shouldLinkify(href, text)) continue;
      const start = position + index;
      const textEnd = start + 1 + text.length;
      found.push(
        Decoration.inline(start, start + 1, { class: SYNTAX }),
        Decoration.inline(start + 1, textEnd, { class: LABEL, 'data-href': href, title: href }),
        Decoration.inline(textEnd, start + whole.length, { class: SYNTAX }),
      );
    }
  });
  return DecorationSet.create(doc, found);
}

/** Bots write links inside of code, where markdown knows none. Their signs fade, and their texts can be pressed. */
export const inlineCodeLink = ({ shouldLinkify, onLinkClick }: LinksInCodeOptions) =>
  Extension.create({
    name: 'inlineCodeLink',
    addProseMirrorPlugins: () => [
      new Plugin<DecorationSet>({
        key: new PluginKey('inlineCodeLink'),
        state: {
          init: (_, { doc }) => decorationsOf(doc, shouldLinkify),
          apply: ({ docChanged, doc }, known) => (docChanged ? decorationsOf(doc, shouldLinkify) : known),
        },
        props: {
          decorations(state) {
            return this.getState(state);
          },
          handleDOMEvents: {
            click(_, event) {
              const label = event.target instanceof Element && event.target.closest(`.${LABEL}`);
              const href = label && label.getAttribute('data-href');
              if (!href || !onLinkClick) return false;
              onLinkClick(href);
              event.preventDefault();
              event.stopPropagation();
              return true;
            },
          },
        },
      }),
    ],
  });
