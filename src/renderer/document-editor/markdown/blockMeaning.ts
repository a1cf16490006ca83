import type { JSONContent } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';

/** They say how something was written, not what it is. */
export const WRITING_ATTRIBUTES = ['marker', 'markdownSource', 'markdownCells'];

/**
 * What two texts must have in common to be the same to a reader. Markdown and HTML ignore blanks at the ends of a line
 * and all but one in a row, while a text that is being typed has them all the time.
 */
export const meaningOf = (nodes: readonly Node[]): string =>
  JSON.stringify(
    nodes.map((node) => withoutIdleBlanks(node.toJSON() as JSONContent)),
    (key, value: unknown) => (WRITING_ATTRIBUTES.includes(key) ? undefined : value),
  );

const isLineEnd = (node: JSONContent | undefined) => node === undefined || node.type === 'hardBreak';

/** In a table's cells, markdown only has lines, while Enter makes a paragraph there. */
function withLinesInCell(node: JSONContent): JSONContent {
  const isCell = node.type === 'tableCell' || node.type === 'tableHeader';
  if (!isCell || !node.content?.every(({ type }) => type === 'paragraph')) return node;
  const lines = node.content.flatMap(({ content = [] }, index) =>
    index === 0 ? content : [{ type: 'hardBreak' }, ...content],
  );
  return { ...node, content: [{ ...node.content[0], content: lines }] };
}

function withoutIdleBlanks(given: JSONContent): JSONContent {
  const node = withLinesInCell(given);
  if (!node.content || node.type === 'codeBlock' || node.type === 'dataFence') return node;
  const content: JSONContent[] = [];
  const add = (text: string, marks?: JSONContent['marks']) => {
    const last = content.at(-1);
    if (text === ' ' && (isLineEnd(last) || last?.text?.endsWith(' '))) return;
    if (last?.type === 'text' && JSON.stringify(last.marks) === JSON.stringify(marks)) last.text += text;
    else content.push({ type: 'text', text, ...(marks && { marks }) });
  };
  for (const child of node.content)
    if (child.type === 'softBreak') add(' ');
    else if (child.type === 'text')
      // Nobody sees whether a blank is bold.
      for (const [text] of (child.text ?? '').matchAll(/[ \t]+|[^ \t]+/g))
        if (text.trim() === '') add(' ');
        else add(text, child.marks);
    else {
      if (isLineEnd(child)) dropLastBlank(content);
      content.push(withoutIdleBlanks(child));
    }
  dropLastBlank(content);
  return { ...node, content };
}

function dropLastBlank(content: JSONContent[]): void {
  const last = content.at(-1);
  if (!last?.text?.endsWith(' ')) return;
  last.text = last.text.slice(0, -1);
  if (last.text === '') content.pop();
}
