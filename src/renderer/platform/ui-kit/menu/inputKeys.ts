import type { KeyboardEvent } from 'react';
import { isReachable, popupOf, rowsOf } from './reachableRows.ts';

const editingKeys = ['ArrowLeft', 'ArrowRight', 'Home', 'End', 'Backspace', 'Delete'];
const menuKeys = ['Escape', 'Tab'];

/** What a field in a menu does with a key, so that typing never moves about in the menu. */
export function handleInputKey(
  event: KeyboardEvent<HTMLInputElement>,
  submit: ((text: string) => void) | undefined,
): void {
  const { key, currentTarget: input } = event;
  if (event.metaKey || event.ctrlKey || event.altKey) return;
  if (key === 'Enter') {
    event.preventDefault();
    submit?.(input.value);
  } else if (key === 'ArrowDown' || key === 'ArrowUp') {
    event.preventDefault();
    rowBeside(input, key)?.focus();
  } else if (menuKeys.includes(key) || (editingKeys.includes(key) && input.value === '')) {
    return;
  }
  event.stopPropagation();
}

function rowBeside(input: HTMLElement, key: string): HTMLElement | undefined {
  const popup = popupOf(input);
  if (!popup) return undefined;
  const isAfter = (row: HTMLElement) =>
    (input.compareDocumentPosition(row) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0;
  const rows = rowsOf(popup).filter(isReachable);
  return key === 'ArrowDown' ? rows.find(isAfter) : rows.findLast((row) => !isAfter(row));
}
