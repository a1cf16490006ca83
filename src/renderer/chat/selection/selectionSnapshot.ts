export const SURFACE_ATTRIBUTE = 'data-tamb-selection-surface';
export const SOURCE_LABEL_ATTRIBUTE = 'data-tamb-selection-source';
export const TOOLBAR_ATTRIBUTE = 'data-tamb-selection-actions';

export interface SelectionScroller {
  scroller: Element | null;
  /** Moves with the scroller's content, so that what is placed in it needs no script to follow. */
  scrollLayer: Element | null;
}

export interface SelectionSnapshot extends SelectionScroller {
  surface: Element;
  /** A copy: the selection's own range changes under one's hands. */
  range: Range;
}

const elementOf = (node: Node) => (node instanceof Element ? node : node.parentElement);

function findSelectionScroller(range: Range, surface: Element): SelectionScroller {
  const inward: Element[] = [];
  for (let at = elementOf(range.startContainer); at && at !== surface; at = at.parentElement)
    inward.unshift(at);
  const index = inward.findIndex((element) => /auto|scroll/.test(getComputedStyle(element).overflowY));
  const scroller = inward[index] ?? null;
  for (const element of scroller ? inward.slice(index + 1) : []) {
    const { position, overflowX, overflowY } = getComputedStyle(element);
    // These would cut the toolbar off, or hold it still.
    if (/hidden|auto|scroll/.test(overflowX + overflowY) || /fixed|sticky/.test(position)) break;
    if (position === 'relative' || position === 'absolute') return { scroller, scrollLayer: element };
  }
  return { scroller, scrollLayer: null };
}

/** A triple click ends in whatever follows its paragraph, and the range's rectangle would hold all between. */
function endAtLastWords(range: Range, surface: Element): void {
  const { endContainer, endOffset } = range;
  const isInside = surface.contains(endContainer);
  if (isInside && endContainer instanceof Text && endOffset > 0) return;
  const isSelectedText = (node: Node): node is Text =>
    node instanceof Text &&
    node.data.trim() !== '' &&
    range.comparePoint(node, node.length) <= 0 &&
    getComputedStyle(node.parentElement ?? surface).userSelect !== 'none';

  const walker = surface.ownerDocument.createTreeWalker(surface);
  if (isInside) walker.currentNode = endContainer;
  while (walker.lastChild());
  let node: Node | null = walker.currentNode;
  while (node && !isSelectedText(node)) node = walker.previousNode();
  if (node) range.setEnd(node, node.length);
}

/** Null unless words are selected, and begin in an accepted surface outside of any field. */
export function readSelection(
  document: Document,
  accepts: (surface: Element) => boolean,
): SelectionSnapshot | null {
  const selection = document.getSelection();
  if (!selection || selection.rangeCount === 0 || selection.isCollapsed) return null;
  const range = selection.getRangeAt(0).cloneRange();
  const start = elementOf(range.startContainer);
  const surface = start?.closest(`[${SURFACE_ATTRIBUTE}]`);
  if (!surface || !accepts(surface) || start?.closest('[contenteditable="true"], input, textarea'))
    return null;
  endAtLastWords(range, surface);
  return range.toString().trim() === '' ? null : { surface, range, ...findSelectionScroller(range, surface) };
}

export const isSameRange = (one: Range | null | undefined, other: Range | null | undefined): boolean =>
  one != null &&
  one.startContainer === other?.startContainer &&
  one.startOffset === other.startOffset &&
  one.endContainer === other.endContainer &&
  one.endOffset === other.endOffset;
