import type { ReactNode } from 'react';
import type { RichTextMark } from '../../client/rich-text/richTextDoc.ts';
import { LinkAnchor } from '../links/LinkAnchor.tsx';

/** There are only six kinds, so more is an attempt at depth. */
const MOST_MARKS = 8;

/** The first mark is the outermost element. */
export const applyRichTextMarks = (
  content: ReactNode,
  marks: readonly RichTextMark[],
  keyPrefix: string,
): ReactNode =>
  marks
    .slice(0, MOST_MARKS)
    .reduceRight((inner, mark, index) => wrap(inner, mark, `${keyPrefix}m${index}`), content);

function wrap(content: ReactNode, { type, attrs }: RichTextMark, key: string): ReactNode {
  switch (type) {
    case 'bold':
      return <strong key={key}>{content}</strong>;
    case 'italic':
      return <em key={key}>{content}</em>;
    case 'underline':
      return <u key={key}>{content}</u>;
    case 'strike':
      return <del key={key}>{content}</del>;
    case 'code':
      return (
        <code key={key} className="tamb-inline-code" dir="ltr">
          {content}
        </code>
      );
    case 'link':
      return (
        <LinkAnchor key={key} href={attrs?.href ?? ''}>
          {content}
        </LinkAnchor>
      );
    default:
      return content;
  }
}
