import type { Editor } from '@tiptap/core';
import type { Fragment, Node } from '@tiptap/pm/model';
import type { Transaction } from '@tiptap/pm/state';
import { diffSequences, type SequenceChange } from '../../../foundation/text-changes/diffSequences.ts';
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
  const replaceBetween = (from: number, to: number, next: readonly Node[]) => {
    if (from < to || next.length > 0) tr.replaceWith(starts[from]!, starts[to]!, next);
  };
  for (const { from, to, newFrom, newTo } of diffSequences(before.map(keyOf), nodes.map(keyOf)).reverse()) {
    let [end, newEnd] = [to, newTo];
    for (const [old, next] of pairsOf(before, nodes, { from, to, newFrom, newTo }).reverse()) {
      replaceBetween(old + 1, end, nodes.slice(next + 1, newEnd));
      replaceInside(tr, starts[old]! + 1, before[old]!, nodes[next]!);
      [end, newEnd] = [old, next];
    }
    replaceBetween(from, end, nodes.slice(newFrom, newEnd));
  }
  if (tr.docChanged) editor.view.dispatch(tr.setMeta('preventUpdate', true).setMeta('addToHistory', false));
  return withNodes(editor, blocks);
}

/** Behind more new blocks than that, a changed one counts as new itself. */
const MOST_ADDED = 20;

/** How much of two texts is the same at their ends, from 0 to 1. */
function likeness(before: Node, after: Node): number {
  const [a, b] = [before.textContent.trimEnd(), after.textContent.trimEnd()];
  const shorter = Math.min(a.length, b.length);
  let start = 0;
  while (start < shorter && a[start] === b[start]) start++;
  let end = 0;
  while (end < shorter - start && a.at(-1 - end) === b.at(-1 - end)) end++;
  return (start + end) / Math.max(1, a.length, b.length);
}

/** The blocks that were changed, among those that came and went: their places before and after. */
function pairsOf(
  before: readonly Node[],
  after: readonly Node[],
  change: SequenceChange,
): [number, number][] {
  const pairs: [number, number][] = [];
  let next = change.newFrom;
  for (let old = change.from; old < change.to; old++)
    for (let at = next; at < Math.min(change.newTo, next + MOST_ADDED); at++) {
      const [node, other] = [before[old]!, after[at]!];
      if (!node.hasMarkup(other.type, other.attrs, other.marks) || likeness(node, other) < 0.5) continue;
      pairs.push([old, at]);
      next = at + 1;
      break;
    }
  return pairs;
}

const haveSameParts = (before: Node, after: Node) =>
  before.childCount === after.childCount &&
  before.children.every((part, at) => {
    const other = after.child(at);
    return part.hasMarkup(other.type, other.attrs, other.marks);
  });

const lastSpacesOf = ({ lastChild }: Node) => /\s*$/.exec(lastChild?.text ?? '')![0].length;

/** Who is in the middle of a sentence has often just typed a space, which a saved text mostly lacks at a block's end. */
const withoutTypedSpaces = (before: Node, after: Node): Fragment =>
  before.content.cut(0, before.content.size - Math.max(0, lastSpacesOf(before) - lastSpacesOf(after)));

function replaceInside(tr: Transaction, start: number, before: Node, after: Node): void {
  if (!before.isTextblock && haveSameParts(before, after)) {
    let end = start + before.content.size;
    for (const [at, part] of [...before.children.entries()].reverse()) {
      end -= part.nodeSize;
      replaceInside(tr, end + 1, part, after.child(at));
    }
    return;
  }
  const content = before.isTextblock ? withoutTypedSpaces(before, after) : before.content;
  const from = content.findDiffStart(after.content);
  const end = content.findDiffEnd(after.content);
  if (from === null || end === null) return;
  // The same letters may count for both ends.
  const overlap = Math.max(0, from - Math.min(end.a, end.b));
  tr.replace(start + from, start + end.a + overlap, after.slice(from, end.b + overlap));
}
