import type { Editor, JSONContent } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { ADDRESS_END } from '../../../foundation/model/links/addressesInText.ts';
import { meaningOf } from './blockMeaning.ts';
import { escapeLinkTexts } from './linkTexts.ts';
import { withOneMarker } from './listItem.ts';
import { fixMarkDelimiters } from './markDelimiters.ts';
import { type MarkdownContext, parseMarkdownSegment } from './parseSegment.ts';
import type { BlockWriter } from './sourceBlocks.ts';

/** Within a word, such as a mail address, an underscore is read as it stands. */
const WITHIN_WORD = String.raw`(?<=[\p{L}\p{N}])_(?=[\p{L}\p{N}])`;
/**
 * A web address is read as it stands, too: with the backslashes that the library writes, it would lead elsewhere. What
 * the tokenizer doesn't take for an address needs them, and so do the words of a link.
 */
const ADDRESS = String.raw`\b(?:https?://|www\.)[a-z\d][^\s<${ADDRESS_END.source}]*[\p{L}\p{N}\/_~;]`;
const READ_AS_TYPED = new RegExp(`${ADDRESS}|${WITHIN_WORD}`, 'giv');
const READ_AS_TYPED_IN_LINK = new RegExp(WITHIN_WORD, 'gv');
/** A sign's name, as in “&copy;”, is read as that sign everywhere. */
const ESCAPED_SIGN = /[_~*]|&(?![a-z\d]+;)/gi;
/** Characters that no text has, in place of those that the library escapes. */
const STAND_INS = new Map([
  ['_', '\uFDD0'],
  ['~', '\uFDD1'],
  ['*', '\uFDD2'],
  ['&', '\uFDD3'],
]);

const withStandIns = (text: string, isInLink: boolean) =>
  text.replace(isInLink ? READ_AS_TYPED_IN_LINK : READ_AS_TYPED, (found) =>
    found.replace(ESCAPED_SIGN, (sign) => STAND_INS.get(sign)!),
  );
const withoutStandIns = (written: string) =>
  [...STAND_INS].reduce((text, [sign, standIn]) => text.replaceAll(standIn, sign), written);

export function createBlockWriter(editor: Editor, context: MarkdownContext): BlockWriter {
  const write = (nodes: readonly Node[], isAfresh = false) => {
    function prepare(this: JSONContent, key: string, value: unknown) {
      if (key === 'text' && typeof value === 'string')
        return withStandIns(value, this.marks?.some(({ type }) => type === 'link') === true);
      return isAfresh && key === 'markdownSource' ? undefined : value;
    }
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
