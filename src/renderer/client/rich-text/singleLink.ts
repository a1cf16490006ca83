import { normalizeWebAddress } from '../../../foundation/model/links/webAddress.ts';
import { parseRichTextDoc } from './richTextDoc.ts';

/** The address, when the whole document is one link. */
export function singleLinkParagraph(richText: string): string | null {
  const [paragraph, ...otherBlocks] = parseRichTextDoc(richText).content ?? [];
  if (paragraph?.type !== 'paragraph' || otherBlocks.length > 0) return null;
  const [node, ...otherNodes] = (paragraph.content ?? []).filter(
    ({ type, text }) => type !== 'text' || text?.trim(),
  );
  if (node?.type !== 'text' || otherNodes.length > 0) return null;
  if (node.marks?.some(({ type }) => type === 'code')) return null;

  const text = node.text?.trim() ?? '';
  const href = node.marks?.find(({ type }) => type === 'link')?.attrs?.href;
  const target = normalizeWebAddress(href ?? text);
  const [firstWord = '', ...moreWords] = text.split(/\s+/);
  const hasOwnLabel = href !== undefined && normalizeWebAddress(firstWord) !== target;
  return hasOwnLabel || moreWords.length === 0 ? target : null;
}
