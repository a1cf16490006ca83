import type { Editor, JSONContent } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { ADDRESS_END } from '../../../foundation/model/links/addressesInText.ts';
import { meaningOf } from './blockMeaning.ts';
import { escapeLinkTexts } from './linkTexts.ts';
import { withOneMarker } from './listItem.ts';
import { fixMarkDelimiters } from './markDelimiters.ts';
import { type MarkdownContext, parseMarkdownSegment } from './parseSegment.ts';
import type { BlockWriter } from './sourceBlocks.ts';

/**
 * A web address is read as it stands, and so is an underscore within a word, such as a mail address. With the backslashes
 * that the library writes, both would lead elsewhere. What the tokenizer takes for no address needs them.
 */
const READ_AS_TYPED = new RegExp(
  `\\b(?:https?://|www\\.)[a-z\\d][^\\s<${ADDRESS_END.source}]*[\\p{L}\\p{N}\\/_~;]|(?<=[\\p{L}\\p{N}])_(?=[\\p{L}\\p{N}])`,
  'gv',
);
/** A sign's name, as in “&copy;”, is read as that sign everywhere. */
const ESCAPED_SIGN = /[_~*]|&(?![a-z\d]+;)/gi;
/** Characters that no text has, in place of those that the library escapes. */
const STAND_INS = new Map([
  ['_', '\uFDD0'],
  ['~', '\uFDD1'],
  ['*', '\uFDD2'],
  ['&', '\uFDD3'],
]);

const withStandIns = (text: string) =>
  text.replace(READ_AS_TYPED, (found) => found.replace(ESCAPED_SIGN, (sign) => STAND_INS.get(sign)!));
const withoutStandIns = (written: string) =>
  [...STAND_INS].reduce((text, [sign, standIn]) => text.replaceAll(standIn, sign), written);

export function createBlockWriter(editor: Editor, context: MarkdownContext): BlockWriter {
  const write = (nodes: readonly Node[], isAfresh = false) => {
    const prepare = (key: string, value: unknown) => {
      if (key === 'text' && typeof value === 'string') return withStandIns(value);
      return isAfresh && key === 'markdownSource' ? undefined : value;
    };
    const content = JSON.parse(JSON.stringify(nodes, prepare)) as JSONContent[];
    const written = editor.markdown!.serialize({ type: 'doc', content: content.map(withOneMarker) });
    return withoutStandIns(written.replace(/^\n+|\s+$/g, ''));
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
