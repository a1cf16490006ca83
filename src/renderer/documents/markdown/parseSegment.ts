import type { Editor, JSONContent } from '@tiptap/core';
import type { Token } from 'marked';
import { textStartOf } from '../../../foundation/model/documents/documentTitle.ts';
import { repairBlockContent, repairInlineContent } from './repairContent.ts';
import { withSoftBreaks } from './softBreak.ts';

/** A block of the text with what the editor shows of it. */
export interface ParsedBlock {
  nodes: JSONContent[];
  source: string;
  /** All up to the next block: blank lines, and what isn't shown, such as comments and the targets of links. */
  tail: string;
}

/** What a segment needs to know of the rest of the text. */
export interface MarkdownContext {
  /** The targets of links that are named elsewhere. */
  definitions: string;
  /** How many characters of settings the text begins with. */
  hiddenStart: number;
}

const DEFINITION = /^ {0,3}\[(?!\^)[^\]\n]+\]:[ \t]*\S.*$/gm;
const COMMENTS_ONLY = /^\s*(?:<!--[\s\S]*?-->\s*)+$/;

export const markdownContextOf = (text: string): MarkdownContext => ({
  definitions: (text.match(DEFINITION) ?? []).join('\n'),
  hiddenStart: textStartOf(text),
});

const isHidden = ({ type, raw }: Token) =>
  type === 'space' || type === 'def' || (type === 'html' && COMMENTS_ONLY.test(raw));

export function parseMarkdownSegment(
  editor: Editor,
  segment: string,
  context: MarkdownContext,
  isFirst = false,
): ParsedBlock[] {
  const { markdown } = editor;
  if (!markdown) throw new Error('The editor can’t read markdown.');
  const start = isFirst ? Math.min(context.hiddenStart, segment.length) : 0;
  // Only blocks are told apart here. What is inside of each is read below.
  const lexer = new markdown.instance.Lexer(markdown.instance.defaults);
  const tokens = lexer.blockTokens(segment.slice(start));
  const blocks: ParsedBlock[] = [{ nodes: [], source: '', tail: segment.slice(0, start) }];
  for (const token of tokens) {
    // Some tokens begin with the blank lines before them.
    const [before = ''] = /^(?:[ \t]*\n)*/.exec(token.raw) ?? [];
    const source = token.raw.slice(before.length).trimEnd();
    const nodes = isHidden(token) ? [] : parseBlock(editor, source, context);
    blocks.at(-1)!.tail += nodes.length > 0 ? before : token.raw;
    if (nodes.length > 0)
      blocks.push({ nodes, source, tail: token.raw.slice(before.length + source.length) });
  }
  return blocks.filter(({ nodes, tail }) => nodes.length > 0 || tail !== '');
}

function parseBlock(editor: Editor, source: string, { definitions }: MarkdownContext): JSONContent[] {
  const text = definitions !== '' && source.includes('[') ? `${source}\n\n${definitions}` : source;
  const nodes = (editor.markdown?.parse(text).content ?? []).map(withSoftBreaks);
  repairInlineContent(editor, nodes);
  repairBlockContent(editor, nodes);
  return nodes;
}
