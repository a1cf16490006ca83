import type { ElementContent } from 'hast';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import { markAsRenderedMarkdown } from '../../platform/clipboard/renderedMarkdown.ts';
import {
  definitionsIn,
  notesOf,
  preambleOf,
  referencesIn,
  shareDefinitions,
} from '../markdown/pieces/definitions.ts';
import { isTooCostlyToParse } from '../markdown/pieces/pieceLimits.ts';
import { parseMarkdown } from '../markdown/plugins.ts';
import { contentOf } from '../markdown/steps/treeWalk.ts';
import { guardOrderedListNumbering } from '../markdown/syntax/listNumbering.ts';
import { normaliseCopiedFragment } from './copiedHtml.ts';
import { copySelectedTree } from './copySelectedTree.ts';

/** What the page would draw, without what only the page needs. */
function nodeOf(node: ElementContent): Node | string {
  if (node.type !== 'element') return node.type === 'text' ? node.value : '';
  const { tagName, properties, children } = node;
  if (tagName === 'input') return properties.checked ? '[x]' : '[ ]';
  if (tagName === 'tamb-formula') {
    const source = String(properties.source);
    return properties.isDisplay ? `\\[${source}\\]` : `\\(${source}\\)`;
  }
  const element = document.createElement(tagName);
  for (const name of ['href', 'start', 'dir']) {
    const value = properties[name];
    if (value !== undefined && value !== null) element.setAttribute(name, String(value));
  }
  // A chip holds the punctuation that follows it.
  element.append(...children.map(nodeOf), String(properties.punctuation ?? ''));
  return element;
}

function withNotes(markdown: string): string {
  const own = { definitions: definitionsIn(markdown), references: () => referencesIn(markdown) };
  const shared = shareDefinitions([own], false);
  return [preambleOf(own, shared) + guardOrderedListNumbering(markdown), ...notesOf(shared)].join('\n\n');
}

/**
 * A message as HTML for word processors, as if its whole text had been selected and copied. Null if it is too costly to
 * parse.
 */
export function htmlOfMarkdown(markdown: string): string | null {
  if (isTooCostlyToParse(markdown)) return null;
  const parsed = attemptSync(() => parseMarkdown(withNotes(markdown), 'prose'));
  if (!parsed.ok) return null;
  const drawn = document.createElement('div');
  drawn.append(...contentOf(parsed.value).map(nodeOf));
  const range = document.createRange();
  range.selectNodeContents(drawn);
  const copy = document.createElement('div');
  // Only in the page does a table know its direction.
  drawn.hidden = true;
  document.body.append(drawn);
  const hasText = copySelectedTree(drawn, range, copy, document);
  drawn.remove();
  if (!hasText) return null;
  normaliseCopiedFragment(copy, document);
  markAsRenderedMarkdown(copy);
  return copy.innerHTML;
}
