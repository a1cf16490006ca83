import { looksLikeWebAddress } from '../../../foundation/model/links/webAddress.ts';
import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { textFormOf } from './referenceNodes.ts';
import type { RichTextDoc, RichTextNode } from './richTextDoc.ts';

/** A prompt is held twice: as the text that the Bot reads, and as the JSON of its document. */
export interface PromptContent {
  prompt: string;
  /** Absent rather than empty. */
  richText?: string;
}

/** What the user picked in a canvas. */
export interface CanvasSelection {
  label: string;
  sourceFile?: string;
  note?: string;
  selection?: string;
}

const paragraphsOf = (prompt: string): RichTextNode[] =>
  prompt
    .split('\n')
    .map((text) => ({ type: 'paragraph', ...(text && { content: [{ type: 'text', text }] }) }));

/** A plain text as a document: a paragraph for each line. */
export const documentOfPrompt = (prompt: string): RichTextDoc => ({
  type: 'doc',
  content: paragraphsOf(prompt),
});

/** Gives the words for a text or a reference. */
export type InlineReader = (node: RichTextNode) => string;

/** The text may have been changed since it became a link, and then says better what the user means. */
const saysAddress = (words: string, href: string) =>
  looksLikeWebAddress(words) || words.includes(href.replace(/^(?:https?:\/\/|mailto:)|\/$/gi, ''));

/** A link as the Bot reads it: with its address, unless its words say that. */
export function writtenLink(text: string, href: string): string {
  const words = text.trim();
  return words === '' || saysAddress(words, href) ? text : text.replace(words, () => `[${words}](${href})`);
}

const readForBot: InlineReader = (node) => {
  const { text, marks = [] } = node;
  if (text === undefined) return textFormOf(node);
  const href = marks.find(({ type }) => type === 'link')?.attrs?.href;
  return href ? writtenLink(text, href) : text;
};

function inlineTextOf(nodes: readonly RichTextNode[], read: InlineReader): string {
  let text = '';
  let followsQuote = false;
  for (const node of nodes) {
    const piece = node.type === 'hardBreak' ? '\n' : read(node);
    if (piece === '') continue;
    const isQuote = node.type === 'quoteReference';
    // Quoted lines share their line with nothing, or the user's own words would read as quoted.
    if (isQuote && text !== '' && !text.endsWith('\n')) text += '\n';
    else if (followsQuote && !piece.startsWith('\n')) text += '\n';
    text += followsQuote ? piece.replace(/^ /, '') : piece;
    followsQuote = isQuote;
  }
  return text;
}

const listItemText = (item: RichTextNode, marker: string, read: InlineReader) =>
  marker + promptTextOf(item, read).replaceAll('\n', `\n${' '.repeat(marker.length)}`);

/** The plain prompt of a document, or of one of its blocks. */
export function promptTextOf(
  { type, attrs, content = [] }: RichTextNode,
  read: InlineReader = readForBot,
): string {
  switch (type) {
    case 'paragraph':
    case 'heading':
    case 'codeBlock':
      return inlineTextOf(content, read);
    case 'bulletList':
      return content.map((item) => listItemText(item, '- ', read)).join('\n');
    case 'orderedList':
      return content
        .map((item, index) => listItemText(item, `${(attrs?.start ?? 1) + index}. `, read))
        .join('\n');
    default:
      return content.map((block) => promptTextOf(block, read)).join('\n');
  }
}

const isParagraph = (block: unknown): block is Record<string, unknown> =>
  isUnknownRecord(block) && block.type === 'paragraph';

/** Adds a reference at the end of a draft, on its last line. Whatever else the stored document holds stays as it is. */
export function appendNodeToRichTextDoc({
  richText,
  prompt,
  node,
}: PromptContent & { node: RichTextNode }): string {
  const parsed = parseJsonOrUndefined(richText ?? '');
  const stored = isUnknownRecord(parsed) && Array.isArray(parsed.content) ? parsed : documentOfPrompt(prompt);
  const blocks: unknown[] = [...(stored.content as unknown[])];
  const last = blocks.at(-1);
  if (isParagraph(last)) {
    const content: unknown[] = Array.isArray(last.content) ? last.content : [];
    blocks.splice(-1, 1, { ...last, content: [...content, node] });
  } else blocks.push({ type: 'paragraph', content: [node] });
  return JSON.stringify({ ...stored, content: blocks });
}

/** Adds one paragraph of selections. Whatever else the stored document holds stays as it is. */
export function appendSelectionsToRichText(
  richText: string | undefined,
  prompt: string,
  selections: readonly CanvasSelection[],
): string | undefined {
  if (selections.length === 0) return richText;
  const parsed = parseJsonOrUndefined(richText ?? '');
  const root: Record<string, unknown> = isUnknownRecord(parsed) ? parsed : {};
  const stored: unknown[] = Array.isArray(root.content) ? root.content : paragraphsOf(prompt);
  // An empty composer has a paragraph too, which would be an empty line above them.
  const blocks = prompt === '' ? [] : stored;
  const content = selections.flatMap(({ label, sourceFile, note, selection }, index): RichTextNode[] => [
    ...(index > 0 ? [{ type: 'text', text: ' ' }] : []),
    { type: 'canvasSelection', attrs: { label, sourceFile, note, selection } },
  ]);
  return JSON.stringify({ type: 'doc', ...root, content: [...blocks, { type: 'paragraph', content }] });
}
