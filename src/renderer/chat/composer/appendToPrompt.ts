import { documentOfPrompt, type PromptContent } from '../../client/rich-text/promptDocument.ts';
import { parseRichTextDoc, type RichTextNode } from '../../client/rich-text/richTextDoc.ts';

/** The first line goes on where the last paragraph ends, even in a list. */
function appendLines(blocks: readonly RichTextNode[], lines: readonly RichTextNode[]): RichTextNode[] {
  const [last, [firstLine, ...otherLines]] = [blocks.at(-1), lines];
  if (!last || !firstLine) return [...lines];
  const inside = last.content ?? [];
  const content =
    last.type === 'paragraph' ? [...inside, ...(firstLine.content ?? [])] : appendLines(inside, [firstLine]);
  return [...blocks.slice(0, -1), { ...last, content }, ...otherLines];
}

/** Adds plain text to both forms of a prompt, without an editor. A rich text that is no document is dropped. */
export function appendToPrompt({ prompt, richText }: PromptContent, text: string): PromptContent {
  const doc = richText ? parseRichTextDoc(richText) : null;
  if (doc?.type !== 'doc' || !doc.content) return { prompt: prompt + text };
  const content = appendLines(doc.content, documentOfPrompt(text).content ?? []);
  return { prompt: prompt + text, richText: JSON.stringify({ ...doc, content }) };
}
