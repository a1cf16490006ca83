import type { Editor } from '@tiptap/core';
import { Fragment, type Node, type ResolvedPos, Slice } from '@tiptap/pm/model';
import { TextSelection, type Transaction } from '@tiptap/pm/state';
import { diffSequences, type SequenceChange } from '../../../foundation/text-changes/diffSequences.ts';
import { wordsOf } from '../../../foundation/text-changes/mergeTexts.ts';
import { WRITING_ATTRIBUTES } from './blockMeaning.ts';
import { withNodes } from './loadInSlices.ts';
import { markdownContextOf, parseMarkdownSegment } from './parseSegment.ts';
import { splitMarkdownSegments } from './segments.ts';
import { isEmptyParagraph, type SourceBlock } from './sourceBlocks.ts';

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
  const { doc, selection, tr } = editor.state;
  replaceChildren(tr, 0, doc, nodes);
  // The user's caret stays before what others have added there.
  if (selection instanceof TextSelection && selection.empty) {
    const caret = tr.mapping.mapResult(selection.head, -1);
    const at = caret.deleted ? followBlock(tr, selection.$head, caret.pos) : caret.pos;
    if (at !== null) tr.setSelection(TextSelection.create(tr.doc, at));
  }
  // Addresses from others are links already. Looking for more in many small changes would take minutes.
  if (tr.docChanged)
    editor.view.dispatch(
      tr.setMeta('preventUpdate', true).setMeta('preventAutolink', true).setMeta('addToHistory', false),
    );
  return withNodes(editor, blocks);
}

/**
 * Finds the block of the caret again: others may have moved it or made an item of it, so that it is a new node. Null if
 * it has gone, even if another block says the same.
 */
function followBlock(tr: Transaction, { parent, parentOffset }: ResolvedPos, near: number): number | null {
  const words = parent.textContent.trimEnd();
  const back = tr.mapping.invert();
  let start: number | null = null;
  tr.doc.descendants((node, at) => {
    const isNearer = start === null || Math.abs(at - near) < Math.abs(start - near);
    if (!isNearer || !node.isTextblock || words === '' || node.textContent.trimEnd() !== words) return;
    if (back.mapResult(at + 1).deletedAcross) start = at + 1;
  });
  if (start === null) return null;
  // Spaces that were typed last aren't in the stored text.
  const end = tr.doc.resolve(start).end();
  if (start + parentOffset > end) tr.insertText(' '.repeat(start + parentOffset - end), end);
  return start + parentOffset;
}

interface Place {
  node: Node;
  start: number;
  end: number;
}

function placesOf(nodes: readonly Node[], start: number): Place[] {
  let end = start;
  return nodes.map((node) => ({ node, start: end, end: (end += node.nodeSize) }));
}

/** Blocks, items, rows and cells come and go as a whole, for a cut through two rows would break the table. */
function replaceChildren(tr: Transaction, start: number, parent: Node, after: readonly Node[]): void {
  // A line that the user has just begun or emptied isn't in the stored text, but the caret and an undo need it.
  const isStored = ({ node }: Place) => parent !== tr.before || !isEmptyParagraph(node);
  const places = placesOf(parent.children, start).filter(isStored);
  const before = places.map(({ node }) => node);
  const replaceBetween = (from: number, to: number, next: readonly Node[]) => {
    if (from < to) return tr.replaceWith(places[from]!.start, places[to - 1]!.end, next);
    if (next.length === 0) return tr;
    // Goes below such a line: undoing the line takes away everything between it and the block above.
    const at = from === 0 ? start : (places[from]?.start ?? start + parent.content.size);
    const { nodeBefore, nodeAfter } = tr.doc.resolve(at);
    const isBelowLine = nodeBefore !== null && isEmptyParagraph(nodeBefore);
    if (!isBelowLine || !nodeAfter?.isTextblock || !nodeAfter.sameMarkup(next[0]!))
      return tr.insert(at, next);
    // The same may hold for the block below, if the line was opened above that. What begins inside that block stays.
    return tr.replace(at + 1, at + 1, new Slice(Fragment.from([...next, nodeAfter.copy()]), 1, 1));
  };
  for (const { from, to, newFrom, newTo } of diffSequences(before.map(keyOf), after.map(keyOf)).reverse()) {
    let [end, newEnd] = [to, newTo];
    for (const [old, next] of pairsOf(before, after, { from, to, newFrom, newTo }).reverse()) {
      replaceBetween(old + 1, end, after.slice(next + 1, newEnd));
      replaceInside(tr, places[old]!.start + 1, before[old]!, after[next]!);
      [end, newEnd] = [old, next];
    }
    replaceBetween(from, end, after.slice(newFrom, newEnd));
  }
}

/** After more new blocks than this, a changed one counts as new itself. */
const MOST_ADDED = 20;

/** Each word that is replaced by itself takes time. */
const MOST_REPLACED = 20;

const wordsIn = ({ textContent }: Node): string[] => textContent.match(/[\p{L}\p{N}]+/gu) ?? [];

/** How many of the words of two texts are the same, from 0 to 1. */
function likeness(before: readonly string[], after: readonly string[]): number {
  const gone = diffSequences(before, after).reduce((sum, { from, to }) => sum + to - from, 0);
  return (before.length - gone) / Math.max(1, before.length, after.length);
}

/** Whether half of the words are the same at all, in whatever order, which is much quicker to tell. */
function mayBeAlike(before: readonly string[], after: readonly string[]): boolean {
  const counts = new Map<string, number>();
  for (const word of before) counts.set(word, (counts.get(word) ?? 0) + 1);
  let common = 0;
  for (const word of after) {
    const left = counts.get(word) ?? 0;
    if (left > 0) common++;
    counts.set(word, left - 1);
  }
  return common * 2 >= Math.max(before.length, after.length);
}

const isSameKind = (before: Node, after: Node) =>
  before.hasMarkup(after.type, { ...after.attrs, ...writingOf(before) }, after.marks);
const writingOf = ({ attrs }: Node) =>
  Object.fromEntries(WRITING_ATTRIBUTES.flatMap((name) => (name in attrs ? [[name, attrs[name]]] : [])));

/** Finds the blocks that were changed, among those that came and went, with their positions before and after. */
function pairsOf(
  before: readonly Node[],
  after: readonly Node[],
  change: SequenceChange,
): [number, number][] {
  const [words, newWords] = [
    before.slice(change.from, change.to).map(wordsIn),
    after.slice(change.newFrom, change.newTo).map(wordsIn),
  ];
  const areAlike = (old: number, at: number) => {
    const [was, is] = [words[old - change.from]!, newWords[at - change.newFrom]!];
    return mayBeAlike(was, is) && likeness(was, is) >= 0.5;
  };
  const alike: [number, number][] = [];
  let next = change.newFrom;
  for (let old = change.from; old < change.to; old++)
    for (let at = next; at < Math.min(change.newTo, next + MOST_ADDED); at++) {
      if (!isSameKind(before[old]!, after[at]!) || !areAlike(old, at)) continue;
      alike.push([old, at]);
      next = at + 1;
      break;
    }
  // If there are as many blocks between two of them as before, those were most likely changed in place.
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

const lastSpacesOf = ({ lastChild }: Node) => /\s*$/.exec(lastChild?.text ?? '')![0].length;

/**
 * A user in the middle of a sentence has often just typed a space, which a saved text mostly lacks at a block's end.
 */
const withoutTypedSpaces = (before: Node, after: Node): Fragment =>
  before.content.cut(0, before.content.size - Math.max(0, lastSpacesOf(before) - lastSpacesOf(after)));

function replaceInside(tr: Transaction, start: number, before: Node, after: Node): void {
  for (const [name, value] of Object.entries(writingOf(after)))
    if (value !== before.attrs[name]) tr.setNodeAttribute(start - 1, name, value);
  if (!before.isTextblock) return replaceChildren(tr, start, before, after.children);
  const content = withoutTypedSpaces(before, after);
  const [old, next] = [piecesOf(content), piecesOf(after.content)];
  const changes = isWrittenAnew(before, after)
    ? [{ from: 0, to: old.keys.length, newFrom: 0, newTo: next.keys.length }]
    : diffSequences(old.keys, next.keys);
  for (const { from, to, newFrom, newTo } of changes.reverse()) {
    const [at, newAt] = [old.starts[from]!, next.starts[newFrom]!];
    const [was, is] = [content.cut(at, old.starts[to]), after.content.cut(newAt, next.starts[newTo])];
    const first = was.findDiffStart(is);
    const end = was.findDiffEnd(is);
    if (first === null || end === null) continue;
    // The same letters may count for both ends.
    const overlap = Math.max(0, first - Math.min(end.a, end.b));
    const slice = after.slice(newAt + first, newAt + end.b + overlap);
    // What is added at the end goes after such a space, where the sentence goes on.
    const spaces = from === old.keys.length ? before.content.size - content.size : 0;
    tr.replace(start + at + first + spaces, start + at + end.a + overlap + spaces, slice);
  }
}

/** If so, no words are left between which the caret could stay. */
function isWrittenAnew(before: Node, after: Node): boolean {
  const words = wordsIn(before);
  return words.length > MOST_REPLACED && !mayBeAlike(words, wordsIn(after));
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
