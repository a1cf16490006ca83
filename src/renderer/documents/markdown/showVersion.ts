import type { Editor } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import type { Transaction } from '@tiptap/pm/state';
import { diffSequences } from '../../../foundation/text-changes/diffSequences.ts';
import { withNodes } from './loadInSlices.ts';
import { markdownContextOf, parseMarkdownSegment } from './parseSegment.ts';
import { splitMarkdownSegments } from './segments.ts';
import type { SourceBlock } from './sourceBlocks.ts';

const keyOf = (node: Node) => JSON.stringify(node);

/**
 * Brings another version of the text into the editor. Only what differs is replaced, so that the caret, the place on
 * screen and the user's own undo steps stay.
 */
export function showVersion(editor: Editor, source: string): SourceBlock[] {
  const context = markdownContextOf(source);
  const segments = splitMarkdownSegments(source);
  const blocks = segments.flatMap((segment, index) =>
    parseMarkdownSegment(
      editor,
      index < segments.length - 1 ? `${segment}\n` : segment,
      context,
      index === 0,
    ),
  );
  const nodes = blocks.flatMap((block) => block.nodes.map((node) => editor.schema.nodeFromJSON(node)));
  const before = editor.state.doc.children;
  const { tr } = editor.state;
  const starts = [0];
  for (const { nodeSize } of before) starts.push(starts.at(-1)! + nodeSize);
  for (const change of diffSequences(before.map(keyOf), nodes.map(keyOf)).reverse()) {
    const { from, to, newFrom, newTo } = change;
    const [old, next] = [before[from], nodes[newFrom]];
    const isOne = to - from === 1 && newTo - newFrom === 1;
    if (isOne && old && next && old.hasMarkup(next.type, next.attrs, next.marks))
      replaceInside(tr, starts[from]! + 1, old, next);
    else tr.replaceWith(starts[from]!, starts[to]!, nodes.slice(newFrom, newTo));
  }
  if (tr.docChanged) editor.view.dispatch(tr.setMeta('preventUpdate', true).setMeta('addToHistory', false));
  return withNodes(editor, blocks);
}

function replaceInside(tr: Transaction, start: number, before: Node, after: Node): void {
  const from = before.content.findDiffStart(after.content);
  const end = before.content.findDiffEnd(after.content);
  if (from === null || end === null) return;
  // The same letters may count for both ends.
  const overlap = Math.max(0, from - Math.min(end.a, end.b));
  tr.replace(start + from, start + end.a + overlap, after.slice(from, end.b + overlap));
}
