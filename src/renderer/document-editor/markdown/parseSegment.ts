import type { Editor, JSONContent } from '@tiptap/core';
import { Lexer } from 'marked';
import { textStartOf } from '../../../foundation/model/documents/documentTitle.ts';
import { cutIntoBlocks } from './cutIntoBlocks.ts';
import { isEmptyParagraph } from './listItem.ts';
import { repairBlockContent, repairInlineContent } from './repairContent.ts';
import { withSoftBreaks } from './softBreak.ts';

/** A block of the text with what the editor shows of it. */
export interface ParsedBlock {
  nodes: JSONContent[];
  source: string;
  /** All up to the next block: blank lines, and what isn't shown, such as comments, anchors and the targets of links. */
  tail: string;
}

/** What a segment needs to know of the rest of the text. */
export interface MarkdownContext {
  /** The targets of links that are named elsewhere. */
  definitions: string;
  /** The length of the settings at the start of the text, in characters. */
  hiddenStart: number;
}

const DEFINITION = /^ {0,3}\[(?!\^)[^\]\n]+\]:[ \t]*\S.*$/gm;

// Code may have lines that look like a definition, such as a rule of a style sheet.
const isDefinition = (line: string) => Lexer.rules.block.gfm.def.test(line);

export const markdownContextOf = (text: string): MarkdownContext => ({
  definitions: (text.match(DEFINITION) ?? []).filter(isDefinition).join('\n'),
  hiddenStart: textStartOf(text),
});

export function parseMarkdownSegment(
  editor: Editor,
  segment: string,
  context: MarkdownContext,
  isFirst = false,
): ParsedBlock[] {
  const { markdown } = editor;
  if (!markdown) throw new Error('The editor can’t read markdown.');
  const start = isFirst ? Math.min(context.hiddenStart, segment.length) : 0;
  const blocks: ParsedBlock[] = [{ nodes: [], source: '', tail: segment.slice(0, start) }];
  for (const { text, isHidden } of cutIntoBlocks(markdown.instance, segment.slice(start))) {
    // Some blocks begin with the blank lines before them.
    const [before = ''] = /^(?:[ \t]*\n)*/.exec(text) ?? [];
    const source = text.slice(before.length).trimEnd();
    const nodes = isHidden ? [] : parseBlock(editor, source, context);
    blocks.at(-1)!.tail += nodes.length > 0 ? before : text;
    if (nodes.length > 0) blocks.push({ nodes, source, tail: text.slice(before.length + source.length) });
  }
  return blocks.filter(({ nodes, tail }) => nodes.length > 0 || tail !== '');
}

/** Empty for what shows nothing, such as an anchor or a frame: its source is kept all the same. */
function parseBlock(editor: Editor, source: string, { definitions }: MarkdownContext): JSONContent[] {
  const text = definitions !== '' && source.includes('[') ? `${source}\n\n${definitions}` : source;
  const nodes = (editor.markdown?.parse(text).content ?? []).map(withSoftBreaks);
  repairInlineContent(editor, nodes);
  repairBlockContent(editor, nodes);
  return nodes.filter((node) => !isEmptyParagraph(node));
}
