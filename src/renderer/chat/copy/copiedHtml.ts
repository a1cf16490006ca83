import { blockTags, isElement } from './copySelectedTree.ts';

export const isBlock = (node: Node | null): boolean =>
  node !== null && isElement(node) && blockTags.has(node.localName);

/** Other programs collapse white space, so line breaks must be elements. */
export function normaliseCopiedFragment(fragment: Node, document: Document): void {
  fragment.normalize();
  for (const node of [...fragment.childNodes]) {
    if (isElement(node)) {
      if (node.localName !== 'pre') normaliseCopiedFragment(node, document);
      continue;
    }
    let text = node.textContent ?? '';
    if (isBlock(node.previousSibling)) text = text.trimStart();
    if (isBlock(node.nextSibling)) text = text.trimEnd();
    const lines = text.split(/\r?\n/);
    node.replaceWith(
      ...lines.flatMap((line, index) => (index > 0 ? [document.createElement('br'), line] : [line])),
    );
  }
}
