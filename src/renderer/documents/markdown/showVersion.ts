import type { Editor } from '@tiptap/core';
import type { Fragment, Node } from '@tiptap/pm/model';
import type { Transaction } from '@tiptap/pm/state';
import { diffSequences, type SequenceChange } from '../../../foundation/text-changes/diffSequences.ts';
import { wordsOf } from '../../../foundation/text-changes/mergeTexts.ts';
import { WRITING_ATTRIBUTES } from './blockMeaning.ts';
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

const wordsIn = ({ textContent }: Node): string[] => textContent.match(/[\p{L}\p{N}]+/gu) ?? [];

/** How many of the words of two texts are the same, from 0 to 1. */
function likeness(before: Node, after: Node): number {
  const [a, b] = [wordsIn(before), wordsIn(after)];
  const gone = diffSequences(a, b).reduce((sum, { from, to }) => sum + to - from, 0);
  return (a.length - gone) / Math.max(1, a.length, b.length);
}

const isSameKind = (before: Node, after: Node) =>
  before.hasMarkup(after.type, { ...after.attrs, ...writingOf(before) }, after.marks);
const writingOf = ({ attrs }: Node) =>
  Object.fromEntries(WRITING_ATTRIBUTES.flatMap((name) => (name in attrs ? [[name, attrs[name]]] : [])));

/** The blocks that were changed, among those that came and went: their places before and after. */
function pairsOf(
  before: readonly Node[],
  after: readonly Node[],
  change: SequenceChange,
): [number, number][] {
  const alike: [number, number][] = [];
  let next = change.newFrom;
  for (let old = change.from; old < change.to; old++)
    for (let at = next; at < Math.min(change.newTo, next + MOST_ADDED); at++) {
      if (!isSameKind(before[old]!, after[at]!) || likeness(before[old]!, after[at]!) < 0.5) continue;
      alike.push([old, at]);
      next = at + 1;
      break;
    }
  // As many blocks as before between two of them were most likely changed where they stand.
  let [old, at] = [change.from, change.newFrom];
  return [...alike, [change.to, change.newTo] as const].flatMap(([end, newEnd]) => {
    const pairs: [number, number][] = [];
    const isAsMany = end - old === newEnd - at;
    for (; old < end; old++, at++)
      if (isAsMany && isSameKind(before[old]!, after[at]!)) pairs.push([old, at]);
    if (end < change.to) pairs.push([end, newEnd]);
    [old, at] = [end + 1, newEnd + 1];
    return pairs;
  });
}

const haveSameParts = (before: Node, after: Node) =>
  before.childCount === after.childCount &&
  before.children.every((part, at) => isSameKind(part, after.child(at)));

const lastSpacesOf = ({ lastChild }: Node) => /\s*$/.exec(lastChild?.text ?? '')![0].length;

/** Who is in the middle of a sentence has often just typed a space, which a saved text mostly lacks at a block's end. */
const withoutTypedSpaces = (before: Node, after: Node): Fragment =>
  before.content.cut(0, before.content.size - Math.max(0, lastSpacesOf(before) - lastSpacesOf(after)));

function replaceInside(tr: Transaction, start: number, before: Node, after: Node): void {
  for (const [name, value] of Object.entries(writingOf(after)))
    if (value !== before.attrs[name]) tr.setNodeAttribute(start - 1, name, value);
  if (!before.isTextblock && haveSameParts(before, after)) {
    let end = start + before.content.size;
    for (const [at, part] of [...before.children.entries()].reverse()) {
      end -= part.nodeSize;
      replaceInside(tr, end + 1, part, after.child(at));
    }
    return;
  }
  const content = before.isTextblock ? withoutTypedSpaces(before, after) : before.content;
  const [old, next] = [piecesOf(content), piecesOf(after.content)];
  for (const { from, to, newFrom, newTo } of diffSequences(old.keys, next.keys).reverse()) {
    const [at, newAt] = [old.starts[from]!, next.starts[newFrom]!];
    const [was, is] = [content.cut(at, old.starts[to]), after.content.cut(newAt, next.starts[newTo])];
    const first = was.findDiffStart(is);
    const end = was.findDiffEnd(is);
    if (first === null || end === null) continue;
    // The same letters may count for both ends.
    const overlap = Math.max(0, first - Math.min(end.a, end.b));
    const slice = after.slice(newAt + first, newAt + end.b + overlap);
    tr.replace(start + at + first, start + at + end.a + overlap, slice);
  }
}

/** Word by word, so that the caret stays between two that others change. */
function piecesOf(content: Fragment) {
  const [keys, starts] = [[] as string[], [0]];
  const add = (key: string, size: number) => {
    keys.push(key);
    starts.push(starts.at(-1)! + size);
  };
  for (const node of content.content)
    if (node.text === undefined) add(keyOf(node), node.nodeSize);
    else for (const word of wordsOf(node.text)) add(JSON.stringify([word, node.marks]), word.length);
  return { keys, starts };
}
