import type { KeyboardEvent } from 'react';
import { isCommandKey } from '../platform/input/commandKey.ts';

/** On the element that holds all text of a file, and nothing else. */
export const wholeText = { 'data-whole-text': '' };

/** “Select all” within an opened file means its text, where the browser would select the whole window. */
export function selectWholeText(event: KeyboardEvent, { isMac }: { isMac: boolean }): void {
  if (event.defaultPrevented || !isCommandKey(event.nativeEvent, 'a', { isMac })) return;
  const text = event.currentTarget.querySelector('[data-whole-text]');
  if (!text || (event.target as Element).matches('input, textarea, [contenteditable]')) return;
  event.preventDefault();
  getSelection()?.selectAllChildren(text);
}
