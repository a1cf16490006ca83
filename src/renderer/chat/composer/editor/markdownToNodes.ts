import type { Nodes } from 'mdast';
import type { RichTextNode } from '../../../client/rich-text/richTextDoc.ts';

const linesOf = (value: string): RichTextNode[] =>
  value
    .split('\n')
    .flatMap((text, index) => [
      ...(index > 0 ? [{ type: 'hardBreak' }] : []),
      ...(text ? [{ type: 'text', text }] : []),
    ]);

function inlineTextOf(node: Nodes): string {
  if (node.type === 'break') return '\n';
  if (node.type === 'image') return node.alt ?? '';
  if ('value' in node) return node.value;
  const words = 'children' in node ? node.children.map(inlineTextOf).join('') : '';
  // Plain text has no links, so the address is written out.
  return node.type === 'link' && !node.url.endsWith(words) ? `${words} (${node.url})` : words;
}

const paragraphOf = (text: string): RichTextNode => ({ type: 'paragraph', content: linesOf(text) });

/** What a prompt can hold of a piece of markdown: its lists, and everything else as paragraphs. */
export function markdownBlockToNodes(node: Nodes): RichTextNode[] {
  if (node.type === 'paragraph' || node.type === 'heading') return [paragraphOf(inlineTextOf(node))];
  if (!('children' in node)) return 'value' in node ? [paragraphOf(node.value)] : [];
  const content = node.children.flatMap(markdownBlockToNodes);
  if (content.length === 0) return [];
  if (node.type === 'listItem')
    // The editor's list items begin with a paragraph.
    return [
      {
        type: 'listItem',
        content: content[0]?.type === 'paragraph' ? content : [paragraphOf(''), ...content],
      },
    ];
  if (node.type !== 'list') return content;
  return [
    node.ordered
      ? { type: 'orderedList', attrs: { start: node.start ?? 1 }, content }
      : { type: 'bulletList', content },
  ];
}
