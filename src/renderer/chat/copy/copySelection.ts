import type { ClipboardEvent } from 'react';
import { normaliseCopiedFragment } from './copiedHtml.ts';
import { copySelectedTree, isElement } from './copySelectedTree.ts';
import { blockMarkdownOf, plainWordsOf } from './copiedText.ts';

export interface CopiedSelection {
  html: string;
  markdown: string;
}

/**
 * The innermost element around the selection. Words picked within an item, a cell or a heading are just words;
 * a selection across rows or items brings its table or list. Null within code, which is copied as it stands.
 */
function sourceOf({ commonAncestorContainer: common }: Range, root: Element): Element | null {
  const around = isElement(common) ? common : common.parentElement;
  if (!around || !root.contains(around)) return root;
  if (around.closest('pre, code')) return null;
  const whole =
    around.closest('[data-copy-text]') ??
    (around.matches('ul, ol, table, thead, tbody, tr') ? around.closest('ul, ol, table') : null);
  return whole?.parentElement ?? around;
}

/** Null when the browser's own copy is the better one. */
export function copySelectionAsMarkdown(range: Range, root: Element): CopiedSelection | null {
  const { ownerDocument: document } = root;
  const source = sourceOf(range, root);
  const copy = document.createElement('div');
  if (!source || !copySelectedTree(source, range, copy, document)) return null;
  normaliseCopiedFragment(copy, document);
  return { html: copy.innerHTML, markdown: blockMarkdownOf(copy) };
}

function copyProse(
  event: ClipboardEvent,
  plainTextOf: (copied: CopiedSelection, selected: Selection) => string,
) {
  // A selection may reach over several messages.
  const root = event.currentTarget.closest('[role="log"]') ?? event.currentTarget;
  const selection = root.ownerDocument.getSelection();
  if (event.defaultPrevented || !selection || selection.isCollapsed) return;
  const copied = copySelectionAsMarkdown(selection.getRangeAt(0), root);
  if (!copied) return;
  event.preventDefault();
  event.clipboardData.setData('text/plain', plainTextOf(copied, selection));
  event.clipboardData.setData('text/html', copied.html);
}

/** The copy handler of a message's text: HTML for rich editors, markdown for plain ones. */
export const copySelectedProse = (event: ClipboardEvent): void =>
  copyProse(event, ({ markdown }) => markdown);

/**
 * The copy handler of a whole transcript: a selection over several messages may begin at a card, whose own words are
 * just words.
 */
export function copySelectedRows(event: ClipboardEvent): void {
  const selection = event.currentTarget.ownerDocument.getSelection();
  if (selection?.rangeCount && selection.getRangeAt(0).commonAncestorContainer.contains(event.currentTarget))
    copySelectedProse(event);
}

/**
 * The copy handler of an opened file, whose words stay as they are. The browser would put each cell of a table on a
 * line of its own, and raised numbers on the baseline.
 */
export const copySelectedFile = (event: ClipboardEvent): void =>
  copyProse(event, ({ html }, selected) =>
    /<(?:table|sup)\b/.test(html)
      ? plainWordsOf(new DOMParser().parseFromString(html, 'text/html').body)
      : selected.toString(),
  );
