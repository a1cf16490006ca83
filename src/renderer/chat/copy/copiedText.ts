import { normalizeWebAddress } from '../../../foundation/model/links/webAddress.ts';
import { superscriptText } from '../../platform/clipboard/raisedNumbers.ts';
import { isBlock } from './copiedHtml.ts';
import { isElement } from './copySelectedTree.ts';

const emphasisMarkers: Record<string, string> = {
  strong: '**',
  b: '**',
  em: '*',
  i: '*',
  del: '~~',
  s: '~~',
};

function backticksAround(text: string, least: number): string {
  const longest = (text.match(/`+/g) ?? []).reduce((most, run) => Math.max(most, run.length), 0);
  return '`'.repeat(Math.max(least, longest + 1));
}

function inlineMarkdownOf(node: Node): string {
  const text = node.textContent ?? '';
  if (node.nodeType === node.TEXT_NODE)
    return node.parentElement?.closest('sup') ? superscriptText(text) : text;
  if (!isElement(node)) return '';
  if (node.localName === 'br') return '\n';
  if (node.localName === 'code') {
    const run = backticksAround(text, 1);
    return text.startsWith('`') || text.endsWith('`') ? `${run} ${text} ${run}` : run + text + run;
  }

  const inner = [...node.childNodes].map(inlineMarkdownOf).join('');
  const words = inner.trim();
  const href = node.localName === 'a' ? node.getAttribute('href') : null;
  if (href !== null)
    return words === href || normalizeWebAddress(words) === href ? inner : `[${inner}](${href})`;
  const marker = emphasisMarkers[node.localName];
  return marker && words !== '' ? inner.replace(words, () => marker + words + marker) : inner;
}

/** Runs of inline children count as one block each. */
function childBlocksOf(parent: Node): string[] {
  const blocks = [''];
  for (const child of parent.childNodes) {
    if (isElement(child) && isBlock(child)) blocks.push(blockMarkdownOf(child), '');
    else blocks[blocks.length - 1] += inlineMarkdownOf(child);
  }
  return blocks.filter((block) => block.trim() !== '');
}

function itemMarkdownOf(item: Element, marker: string): string {
  const content = childBlocksOf(item).join('\n');
  return content === '' ? '' : marker + content.replaceAll('\n', `\n${' '.repeat(marker.length)}`);
}

const listMarkdownOf = (list: Element, markerAt: (index: number) => string) =>
  [...list.children]
    .map((item, index) => itemMarkdownOf(item, markerAt(index)))
    .filter(Boolean)
    .join('\n');

/** Tabs between the cells: that is what spreadsheets read. */
const rowTextOf = (row: Element) =>
  [...row.children].map((cell) => inlineMarkdownOf(cell).replace(/\s+/g, ' ').trim()).join('\t');

export function blockMarkdownOf(element: Element): string {
  const level = /^h([1-6])$/.exec(element.localName)?.[1];
  if (level) return `${'#'.repeat(Number(level))} ${inlineMarkdownOf(element).trim()}`;
  switch (element.localName) {
    case 'table':
      return [...element.querySelectorAll('tr')].map(rowTextOf).join('\n');
    case 'pre': {
      const code = (element.textContent ?? '').replace(/\n$/, '');
      const fence = backticksAround(code, 3);
      return `${fence}\n${code}\n${fence}`;
    }
    case 'hr':
      return '---';
    case 'li':
      return itemMarkdownOf(element, '- ');
    case 'ul':
      return listMarkdownOf(element, () => '- ');
    case 'ol':
      return listMarkdownOf(element, (index) => `${Number(element.getAttribute('start') ?? 1) + index}. `);
    case 'blockquote':
      return childBlocksOf(element).join('\n\n').replace(/^/gm, '> ');
    default:
      return childBlocksOf(element).join('\n\n');
  }
}

const lineBreaks = new Set(['ul', 'ol', 'li', 'table', 'thead', 'tbody']);

/** The words without any signs, and a line for each row of a table. */
export function plainWordsOf(node: Node): string {
  if (!isElement(node) || node.localName === 'pre') return node.textContent ?? '';
  if (node.localName === 'br') return '\n';
  if (node.localName === 'sup') return superscriptText(node.textContent ?? '');
  if (node.localName === 'tr')
    return [...node.children].map((cell) => plainWordsOf(cell).replace(/\s+/g, ' ').trim()).join('\t');
  const parts = [''];
  for (const child of node.childNodes) {
    if (isBlock(child)) parts.push(plainWordsOf(child), '');
    else parts[parts.length - 1] += plainWordsOf(child);
  }
  return parts.filter((part) => part.trim() !== '').join(lineBreaks.has(node.localName) ? '\n' : '\n\n');
}
