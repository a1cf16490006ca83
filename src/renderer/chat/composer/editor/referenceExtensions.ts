import { Node, type NodeViewRenderer } from '@tiptap/core';
import {
  type ReferenceType,
  readReferenceHtml,
  referenceHtmlAttributes,
  referenceKinds,
  referenceSelectorOf,
  textFormOf,
} from '../../../client/rich-text/referenceNodes.ts';

/** A reference as a node of the editor: one atom in the line, which the clipboard carries in its HTML form. */
export function referenceExtension(type: ReferenceType, nodeView: NodeViewRenderer): Node {
  // The whole element is read at once, by the parse rule.
  const attribute = { default: null, rendered: false, parseHTML: () => null };
  return Node.create({
    name: type,
    group: 'inline',
    inline: true,
    atom: true,
    selectable: true,
    addAttributes: () => Object.fromEntries(referenceKinds[type].attributes.map((name) => [name, attribute])),
    parseHTML: () =>
      type === 'canvasReference'
        ? []
        : [
            {
              tag: referenceSelectorOf(type),
              getAttrs(element) {
                const attrs = readReferenceHtml(type, element);
                // A chip copied from a message has the type but no facts. Its words are all there is to keep.
                return Object.keys(attrs).length > 0 && attrs;
              },
            },
          ],
    renderHTML: ({ node: { attrs } }) => [
      'span',
      type === 'canvasReference' ? {} : referenceHtmlAttributes(type, attrs),
      textFormOf({ type, attrs }),
    ],
    renderText: ({ node: { attrs } }) => textFormOf({ type, attrs }),
    addNodeView: () => nodeView,
  });
}
