import {
  readReferenceHtml,
  referenceHtmlAttributes,
  referenceSelectorOf,
} from '../../client/rich-text/referenceNodes.ts';
import { isOutsideLink } from '../links/linkTargets.ts';

/** Copied whole, as their `data-copy-text` or else their text, however little of them is selected. */
const ATOMIC = '[data-copy-text], .tamb-pill, .tamb-kit-chip';
const DROPPED =
  '[data-copy-skip], [aria-hidden="true"], svg, img, button, input, textarea, script, style, colgroup';

/** What a row shows beside its entry. The author stays, for a selection across several messages, and so do cards. */
const ROW_TRIMMINGS = 'time, [data-find-skip=""]:not(.tamb-row__author)';
export const blockTags = new Set(
  'p h1 h2 h3 h4 h5 h6 ul ol li blockquote pre hr table thead tbody tr th td'.split(' '),
);
const keptTags = new Set([...blockTags, ...'br code strong b em i del s u sub sup kbd mark'.split(' ')]);
/** Elements that mean something without any text. */
const structuralTags = new Set(['br', 'hr', 'th', 'td']);

export const isElement = (node: Node): node is Element => node.nodeType === node.ELEMENT_NODE;
const isVisible = (text: string) => /\S/.test(text);

function selectedTextOf(node: Node, range: Range): string {
  const text = node.textContent ?? '';
  return text.slice(
    node === range.startContainer ? range.startOffset : 0,
    node === range.endContainer ? range.endOffset : undefined,
  );
}

/** Copies into the target what the range covers of the source's children. Tells whether any of it is visible text. */
export function copySelectedTree(source: Node, range: Range, target: Node, document: Document): boolean {
  let isSelected = false;
  for (const child of source.childNodes)
    if (range.intersectsNode(child) && copyNode(child, range, target, document)) isSelected = true;
  return isSelected;
}

function copyNode(node: Node, range: Range, target: Node, document: Document): boolean {
  if (node.nodeType === node.TEXT_NODE) {
    const text = selectedTextOf(node, range);
    target.appendChild(document.createTextNode(text));
    return isVisible(text);
  }
  if (!isElement(node) || node.hasAttribute('data-copy-skip') || node.matches(ROW_TRIMMINGS)) return false;

  const href =
    node.getAttribute('data-tamb-copy-url') ?? (node.localName === 'a' ? node.getAttribute('href') : null);
  const link = href !== null && isOutsideLink(href) ? document.createElement('a') : null;
  link?.setAttribute('href', href ?? '');
  if (node.matches(ATOMIC)) {
    const text = node.getAttribute('data-copy-text') ?? node.textContent ?? '';
    const wrapper = link ?? mentionCopyOf(node, document);
    wrapper?.append(text);
    const copy = wrapper ?? document.createTextNode(text);
    if (node.hasAttribute('data-display')) target.appendChild(document.createElement('p')).append(copy);
    else target.appendChild(copy);
    return isVisible(text);
  }
  if (node.matches(DROPPED)) return false;
  if (!link && !keptTags.has(node.localName)) return copySelectedTree(node, range, target, document);

  const copy = link ?? keptCopyOf(node, range, document);
  const isSelected = copySelectedTree(node, range, copy, document);
  // An empty item keeps the numbers of those after it.
  if (isSelected || structuralTags.has(node.localName) || node.matches('ol > li')) target.appendChild(copy);
  return isSelected;
}

/** In the form that the composer reads, so that it is a mention there again. */
function mentionCopyOf(chip: Element, document: Document): Element | null {
  if (!chip.matches(referenceSelectorOf('mention'))) return null;
  const copy = document.createElement('span');
  const attributes = referenceHtmlAttributes('mention', { ...readReferenceHtml('mention', chip) });
  for (const [name, value] of Object.entries(attributes)) copy.setAttribute(name, value);
  return copy;
}

const countOf = (element: Element, name: string) => /^\d{1,9}$/.exec(element.getAttribute(name) ?? '')?.[0];

function keptCopyOf(source: Element, range: Range, document: Document): Element {
  // Word processors show the text of a "del" without its line.
  const copy = document.createElement(source.localName === 'del' ? 's' : source.localName);
  if (source.localName === 'table' && document.defaultView?.getComputedStyle(source).direction === 'rtl')
    copy.setAttribute('dir', 'rtl');
  if (source.localName === 'ol') {
    const skipped = [...source.children].findIndex((item) => range.intersectsNode(item));
    const start = Number(countOf(source, 'start') ?? 1) + Math.max(0, skipped);
    if (start !== 1) copy.setAttribute('start', String(start));
  }
  if (source.matches('td, th'))
    for (const name of ['colspan', 'rowspan']) {
      const span = countOf(source, name);
      if (span) copy.setAttribute(name, span);
    }
  return copy;
}
