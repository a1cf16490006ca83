import { splitAtAddresses } from '../../../foundation/model/links/addressesInText.ts';
import type { RichTextNode } from '../../client/rich-text/richTextDoc.ts';

/** Links the addresses that the editor left as they were: it marks one only once a blank follows. */
export const withLinkedAddresses = (nodes: readonly RichTextNode[]): readonly RichTextNode[] =>
  nodes.flatMap((node) => {
    const { type, text = '', marks = [] } = node;
    if (type !== 'text' || marks.some((mark) => mark.type === 'link' || mark.type === 'code')) return [node];
    const pieces = splitAtAddresses(text);
    if (pieces.length === 1) return [node];
    return pieces.flatMap((piece, index) => {
      if (piece === '') return [];
      const href = /^www\./i.test(piece) ? `https://${piece}` : piece;
      return [
        { ...node, text: piece, marks: index % 2 ? [...marks, { type: 'link', attrs: { href } }] : marks },
      ];
    });
  });
