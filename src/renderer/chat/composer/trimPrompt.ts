import {
  type InlineReader,
  type PromptContent,
  promptTextOf,
} from '../../client/rich-text/promptDocument.ts';
import { textFormOf } from '../../client/rich-text/referenceNodes.ts';
import { parseRichTextDoc, type RichTextNode } from '../../client/rich-text/richTextDoc.ts';

const hasWords = ({ type, text, content = [] }: RichTextNode): boolean =>
  type === 'paragraph' ? content.some(hasWords) : type !== 'hardBreak' && text?.trim() !== '';

const LABELLED_ALONE = ['canvasSelection', 'reviewItemReference'];

/** The plain text of earlier versions told neither where a link leads nor what a comment on a page says. */
const readAsEarlier: InlineReader = (node) =>
  node.text ?? (LABELLED_ALONE.includes(node.type) ? (node.attrs?.label ?? '') : textFormOf(node));

/**
 * Drops blank lines at both ends of the prompt, from its plain and its rich text. A draft that an earlier version has
 * left gets its plain text anew.
 */
export function trimPrompt({ prompt, richText }: PromptContent): PromptContent {
  const doc = parseRichTextDoc(richText ?? '');
  const blocks = doc.content ?? [];
  const content = blocks.slice(blocks.findIndex(hasWords), blocks.findLastIndex(hasWords) + 1);
  const isOfEarlier = content.length > 0 && promptTextOf(doc, readAsEarlier) === prompt;
  return {
    prompt: (isOfEarlier ? promptTextOf(doc) : prompt).trim(),
    richText: content.length > 0 ? JSON.stringify({ ...doc, content }) : undefined,
  };
}
