/** Their insides are laid out as blocks, and the browser takes each for the end of the paragraph. */
const SPLITTING = '.tamb-pill, .tamb-kit-chip, .tamb-formula';

const isRunningText = (node: Node): boolean =>
  node instanceof Element
    ? node.localName !== 'br' && getComputedStyle(node).display.startsWith('inline')
    : node instanceof Text;

/** What a triple click should have selected. Null where the browser has done so, and for more than a paragraph. */
export function wholeParagraphOf({ startContainer, endContainer, endOffset }: Range): Range | null {
  let first = startContainer;
  while (first.parentNode && isRunningText(first.parentNode)) first = first.parentNode;
  if (!first.parentElement?.querySelector(SPLITTING)) return null;
  let last = first;
  while (first.previousSibling && isRunningText(first.previousSibling)) first = first.previousSibling;
  while (last.nextSibling && isRunningText(last.nextSibling)) last = last.nextSibling;
  const whole = new Range();
  whole.setStartBefore(first);
  whole.setEndAfter(last);
  return whole.isPointInRange(endContainer, endOffset) ? whole : null;
}
