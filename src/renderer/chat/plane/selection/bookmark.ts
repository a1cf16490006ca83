import { type InsertionAffinity, remapTextOffset } from './remapTextOffset.ts';

export interface SelectionEndpoints {
  anchorRowKey: string | null;
  focusRowKey: string | null;
}

export interface Position {
  node: Node;
  offset: number;
}

export interface BookmarkPoint extends Position {
  boundaryLength: number;
  /** Text of a text node; null for an element. */
  text: string | null;
  rowRelative: {
    rowKey: string;
    rowText: string;
    textOffset: number;
    insertionAffinity: InsertionAffinity;
  } | null;
}

export type Bookmark = Record<'anchor' | 'focus', BookmarkPoint>;

export const lengthOf = (node: Node): number => (node instanceof Text ? node.length : node.childNodes.length);

export function rowOf(root: Element, node: Node): HTMLElement | null {
  const row = (node instanceof Element ? node : node.parentElement)?.closest<HTMLElement>('[data-row-key]');
  return row && root.contains(row) ? row : null;
}

function pointAt(root: Element, { node, offset }: Position): BookmarkPoint {
  const text = node instanceof Text ? node.data : null;
  const point = { node, offset, boundaryLength: lengthOf(node), text };
  const row = rowOf(root, node);
  if (!row) return { ...point, rowRelative: null };
  const before = document.createRange();
  before.setStart(row, 0);
  before.setEnd(node, offset);
  return {
    ...point,
    rowRelative: {
      rowKey: row.dataset.rowKey ?? '',
      rowText: row.textContent,
      textOffset: before.toString().length,
      // A point inside a node or at its end clings to the text before it.
      insertionAffinity: offset > 0 ? 'before' : 'after',
    },
  };
}

export const bookmarkOf = (root: Element, anchor: Position, focus: Position): Bookmark => ({
  anchor: pointAt(root, anchor),
  focus: pointAt(root, focus),
});

/** Null for a caret, and for a selection that touches no row. */
export function captureSelection(
  root: Element,
): { endpoints: SelectionEndpoints; bookmark: Bookmark | null } | null {
  const selection = document.getSelection();
  if (!selection?.anchorNode || !selection.focusNode || selection.isCollapsed) return null;
  const anchor = { node: selection.anchorNode, offset: selection.anchorOffset };
  const focus = { node: selection.focusNode, offset: selection.focusOffset };
  const anchorRowKey = rowOf(root, anchor.node)?.dataset.rowKey ?? null;
  const focusRowKey = rowOf(root, focus.node)?.dataset.rowKey ?? null;
  if (anchorRowKey === null && focusRowKey === null) return null;
  const isInside = root.contains(anchor.node) && root.contains(focus.node);
  return {
    endpoints: { anchorRowKey, focusRowKey },
    bookmark: isInside ? bookmarkOf(root, anchor, focus) : null,
  };
}

/** React keeps the node of a growing text's newest words, and writes the next words into it. */
const isInPlace = (root: Element, { node, offset, text }: BookmarkPoint): boolean =>
  root.contains(node) && (node instanceof Text ? node.data.startsWith(text ?? '') : lengthOf(node) >= offset);

/** Where a commit leaves a selection's end: at the start of a text that it rewrote, or around a node it removed. */
export function isMovedByCommit(root: Element, { node, rowRelative }: BookmarkPoint, end: Position): boolean {
  if (root.contains(node)) return end.node === node && end.offset === 0;
  return end.node instanceof Element && rowOf(root, end.node)?.dataset.rowKey === rowRelative?.rowKey;
}

export function restoreSelectionEndpoint(
  root: Element,
  point: BookmarkPoint,
): (Position & { recovered: boolean }) | null {
  const { node, offset, rowRelative } = point;
  if (isInPlace(root, point)) return { node, offset, recovered: false };
  const row = rowRelative && root.querySelector(`[data-row-key="${CSS.escape(rowRelative.rowKey)}"]`);
  if (!row) return null;
  const { rowText: oldText, textOffset, insertionAffinity } = rowRelative;
  const remapped = remapTextOffset({
    oldText,
    newText: row.textContent,
    offset: textOffset,
    insertionAffinity,
  });
  const position = remapped === null ? null : positionAt(row, remapped, insertionAffinity);
  return position && { ...position, recovered: true };
}

function positionAt(row: Element, textOffset: number, affinity: InsertionAffinity): Position | null {
  const walker = document.createTreeWalker(row, NodeFilter.SHOW_TEXT);
  let found: Position | null = null;
  for (let left = textOffset; left >= 0 && walker.nextNode(); left -= lengthOf(walker.currentNode)) {
    if (left > lengthOf(walker.currentNode)) continue;
    found = { node: walker.currentNode, offset: left };
    if (affinity === 'before') break;
  }
  return found;
}
