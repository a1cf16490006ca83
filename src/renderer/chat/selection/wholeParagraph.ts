/** Their insides are laid out as blocks, and the browser takes each for the end of the paragraph. */
const SPLITTING = '.tamb-pill, .tamb-kit-chip, .tamb-formula';

const isRunningText = (node: Node): boolean =>
  node instanceof Element
    ? node.localName !== 'br' && getComputedStyle(node).display.startsWith('inline')
    : node instanceof Text;

/** What a triple click should have selected. Null where the browser has done so, and for more than a paragraph. */
export function wholeParagraphOf(selected: Range): Range | null {
  let first = selected.startContainer;
  while (first.parentNode && isRunningText(first.parentNode)) first = first.parentNode;
  if (!first.parentElement?.querySelector(SPLITTING)) return null;
  let last = first;
  while (first.previousSibling && isRunningText(first.previousSibling)) first = first.previousSibling;
  while (last.nextSibling && isRunningText(last.nextSibling)) last = last.nextSibling;
  const whole = new Range();
  whole.setStartBefore(first);
  whole.setEndAfter(last);
  cutToLine(whole, selected);
  return whole.isPointInRange(selected.endContainer, selected.endOffset) ? whole : null;
}

const keepsLineBreaks = (element: Element) =>
  !element.closest(SPLITTING) && getComputedStyle(element).whiteSpace.startsWith('pre');

/** Where line breaks are kept, each line is a paragraph to the browser, too. */
function cutToLine(whole: Range, selected: Range): void {
  const texts = document.createTreeWalker(whole.commonAncestorContainer, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    if (!whole.intersectsNode(text) || !keepsLineBreaks(text.parentElement!)) continue;
    for (const { index } of text.data.matchAll(/\n/g)) {
      if (selected.comparePoint(text, index) >= 0) return whole.setEnd(text, index + 1);
      whole.setStart(text, index + 1);
    }
  }
}
