import type { PromptContent } from '../../client/rich-text/promptDocument.ts';
import { parseRichTextDoc, type RichTextNode } from '../../client/rich-text/richTextDoc.ts';

const hasWords = ({ type, text, content = [] }: RichTextNode): boolean =>
  type === 'paragraph' ? content.some(hasWords) : type !== 'hardBreak' && text?.trim() !== '';

/** Drops blank lines at both ends of the prompt, from its plain and its rich text. */
export function trimPrompt({ prompt, richText }: PromptContent): PromptContent {
  const doc = parseRichTextDoc(richText ?? '');
  const blocks = doc.content ?? [];
  const content = blocks.slice(blocks.findIndex(hasWords), blocks.findLastIndex(hasWords) + 1);
  return {
    prompt: prompt.trim(),
    richText: content.length > 0 ? JSON.stringify({ ...doc, content }) : undefined,
  };
}
