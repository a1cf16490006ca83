/** Their insides are laid out as blocks, and the browser takes each for the end of the paragraph. */
const SPLITTING = '.tamb-pill, .tamb-kit-chip, .tamb-formula';

const isRunningText = (node: Node): boolean =>
  node instanceof Element
    ? node.localName !== 'br' && getComputedStyle(node).display.startsWith('inline')
    : node instanceof Text;

/** What a triple click should have selected, or null where the browser has done so. */
export function wholeParagraphOf({ startContainer, endContainer }: Range): Range | null {
  let first = startContainer;
  while (first.parentNode && isRunningText(first.parentNode)) first = first.parentNode;
  const block = first.parentElement;
  if (!block?.contains(endContainer) || !block.querySelector(SPLITTING)) return null;
  let last = first;
  while (first.previousSibling && isRunningText(first.previousSibling)) first = first.previousSibling;
  while (last.nextSibling && isRunningText(last.nextSibling)) last = last.nextSibling;
  const whole = block.ownerDocument.createRange();
  whole.setStartBefore(first);
  whole.setEndAfter(last);
  return whole;
}
