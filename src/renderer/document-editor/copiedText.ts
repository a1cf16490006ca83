import type { Node, Slice } from '@tiptap/pm/model';

const LEAVES: Readonly<Record<string, string>> = { hardBreak: '\n', softBreak: ' ' };

function textOf(node: Node): string {
  if (node.inlineContent || node.isLeaf)
    return node.textBetween(0, node.content.size, '', ({ type }) => LEAVES[type.name] ?? '');
  return node.children.map(textOf).join(node.type.name === 'tableRow' ? '\t' : '\n');
}

/** What a plain field gets: a line for each item of a list and each row of a table. */
export const copiedText = ({ content }: Slice): string =>
  content.content.map(textOf).join(content.firstChild?.type.name === 'tableRow' ? '\n' : '\n\n');
