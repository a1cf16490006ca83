import { type JSONContent, Node } from '@tiptap/core';

/**
 * The end of a line inside a paragraph. It shows as a space, as markdown wants it, and is written as it was: typing
 * beside a plain line feed would have turned it into a space, and joined the lines.
 */
export const SoftBreak = Node.create({
  name: 'softBreak',
  group: 'inline',
  inline: true,
  selectable: false,
  linebreakReplacement: false,
  parseHTML: () => [{ tag: 'span[data-rte-soft-break]' }],
  renderHTML: () => ['span', { 'data-rte-soft-break': '' }, ' '],
  renderText: () => ' ',
  // A heading ends with its line.
  renderMarkdown: (_, __, { parentType }) => (parentType === 'heading' ? ' ' : '\n'),
});

/** The library leaves line feeds inside texts. */
export function withSoftBreaks(node: JSONContent): JSONContent {
  if (!node.content || node.type === 'codeBlock' || node.type === 'dataFence') return node;
  const content = node.content.flatMap((child): JSONContent[] => {
    if (child.type !== 'text') return [withSoftBreaks(child)];
    const lines = (child.text ?? '').split(/[ \t]*\n[ \t]*/);
    return lines.flatMap((text, index) => [
      ...(index > 0 ? [{ type: 'softBreak', ...(child.marks && { marks: child.marks }) }] : []),
      ...(text === '' ? [] : [{ ...child, text }]),
    ]);
  });
  return { ...node, content };
}
