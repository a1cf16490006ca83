import { type CanvasReference, readCanvasReference } from '../../client/rich-text/referenceNodes.ts';
import { parseRichTextDoc, richTextNodesOf } from '../../client/rich-text/richTextDoc.ts';

/** What a message was written about, and shows above its text. */
export interface RichTextReference extends CanvasReference {
  /** The selection in it that the message quotes. */
  quote: string | null;
}

export function firstRichTextReference(richText: string | undefined): RichTextReference | null {
  if (!richText?.includes('canvasReference')) return null;
  const nodes = [...richTextNodesOf(parseRichTextDoc(richText))];
  const node = nodes.find(({ type }) => type === 'canvasReference');
  const reference = readCanvasReference(node);
  if (!reference) return null;
  const quoted = node?.attrs?.selectionQuote
    ? nodes.find(({ type }) => type === 'quoteReference')
    : undefined;
  return { ...reference, quote: quoted?.attrs?.quote ?? null };
}
