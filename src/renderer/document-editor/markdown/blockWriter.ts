import type { Editor, JSONContent } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { meaningOf } from './blockMeaning.ts';
import { escapeLinkTexts } from './linkTexts.ts';
import { withOneMarker } from './listItem.ts';
import { fixMarkDelimiters } from './markDelimiters.ts';
import { type MarkdownContext, parseMarkdownSegment } from './parseSegment.ts';
import type { BlockWriter } from './sourceBlocks.ts';

/**
 * Within a word, an underscore needs no backslash, with which a typed address would be read, or cut off there. In code, the
 * backslash is the user’s.
 */
const CODE_OR_UNDERSCORE = /\\`|(`+)[^]*?\1|(?<=[\p{L}\p{N}])\\_(?=[\p{L}\p{N}])/gu;

export function createBlockWriter(editor: Editor, context: MarkdownContext): BlockWriter {
  const write = (nodes: readonly Node[], isAfresh = false) => {
    const forget = (key: string, value: unknown) =>
      isAfresh && key === 'markdownSource' ? undefined : value;
    const content = JSON.parse(JSON.stringify(nodes, forget)) as JSONContent[];
    return editor
      .markdown!.serialize({ type: 'doc', content: content.map(withOneMarker) })
      .replace(/^\n+|\s+$/g, '')
      .replace(CODE_OR_UNDERSCORE, (found) => (found === '\\_' ? '_' : found));
  };
  return {
    write,
    *alternatives(written) {
      yield fixMarkDelimiters(written);
      // A heading ends with its line.
      yield written.replace(/^#{1,6} .*(?: {2}\n.*)+/gm, (heading) => heading.replaceAll('  \n', '<br>'));
      const addresses = new Set([...written.matchAll(/\]\(([^)\s]+)\)/g)].map(([, href]) => href!));
      for (const href of addresses) {
        const escaped = escapeLinkTexts(written, href);
        if (escaped !== null) yield escaped;
      }
    },
    readsAs(text, nodes) {
      const read = parseMarkdownSegment(editor, text, { ...context, hiddenStart: 0 })
        .flatMap((block) => block.nodes)
        .map((node) => editor.schema.nodeFromJSON(node));
      return meaningOf(read) === meaningOf(nodes);
    },
  };
}
