import { type KeyboardEvent, useRef } from 'react';

const MODIFIERS = /^(Shift|Control|Alt|AltGraph|Meta|CapsLock)$/;

/**
 * For the keys of an open list whose choice is part of a form: as in a select, Tab chooses the row that was found by
 * typing or by the arrow keys, and goes on. It doesn't choose the row that the list began with, or one that only the
 * mouse lies on. Answers whether it has chosen.
 */
export function useChoiceByTab() {
  /** The last key that sought a row, and its list or field, which is a new element each time the list opens. */
  const sought = useRef<{ place: Element; key: string }>(null);
  return ({ key, target, ctrlKey, altKey, metaKey, nativeEvent }: KeyboardEvent): boolean => {
    if (!(target instanceof HTMLElement) || MODIFIERS.test(key)) return false;
    // Tab may also take what an input method offers, or lead to another chat.
    if (nativeEvent.isComposing || (key === 'Tab' && (ctrlKey || altKey || metaKey))) return false;
    const last = sought.current;
    const place = target.closest('[role="listbox"]') ?? target;
    // The key that opens the list is pressed on its button.
    const isSeeking = !/^(Tab|Enter|Escape)$/.test(key) && !(target instanceof HTMLButtonElement);
    sought.current = isSeeking ? { place, key } : null;
    if (key !== 'Tab' || last?.place !== place) return false;
    // The first row stays highlighted once all that was typed is deleted.
    if (target instanceof HTMLInputElement && !target.value && !last.key.startsWith('Arrow')) return false;
    const rowId = target.getAttribute('aria-activedescendant');
    const row = rowId ? document.getElementById(rowId) : target.closest<HTMLElement>('[role="option"]');
    row?.click();
    return row !== null;
  };
}
