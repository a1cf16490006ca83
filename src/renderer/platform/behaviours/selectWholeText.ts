import type { KeyboardEvent } from 'react';
import { isCommandKey } from '../input/commandKey.ts';

/** Marks the element that holds all text of a file and nothing else, or each row of a conversation. */
export const wholeTextMark = { 'data-whole-text': '' };

/** “Select all” within a marked text selects all of it, where the browser would select the whole window. */
export function selectWholeText(event: KeyboardEvent, { isMac }: { isMac: boolean }): void {
  if (event.defaultPrevented || !isCommandKey(event.nativeEvent, 'a', { isMac })) return;
  const [view, target] = [event.currentTarget, event.target as Element];
  const texts = [...view.querySelectorAll('[data-whole-text]')];
  const [first, last] = [texts[0], texts.at(-1)];
  // React also passes on the keys of what the view opens elsewhere.
  if (!first || !last || !view.contains(target) || target.matches('input, textarea, [contenteditable]'))
    return;
  event.preventDefault();
  // A conversation keeps the rows in which a selection ends, and all between, while somebody scrolls on.
  getSelection()?.setBaseAndExtent(first, 0, last, last.childNodes.length);
}
