import { type KeyboardEvent, useRef } from 'react';

/**
 * For the keys of an open list whose choice is part of a form: as in a select, Tab chooses what was found by typing or by the
 * arrow keys, and goes on. What the list has begun with, or only the mouse lies on, isn't meant.
 */
export function useChoiceByTab() {
  const hasSought = useRef(false);
  return ({ key, target }: KeyboardEvent) => {
    if (!(target instanceof HTMLElement) || key === 'Shift') return;
    const rowId = target.getAttribute('aria-activedescendant');
    const row = rowId ? document.getElementById(rowId) : target.closest<HTMLElement>('[role="option"]');
    if (key === 'Tab' && hasSought.current) row?.click();
    // The key that opens the list is pressed on its button.
    hasSought.current = !/^(Tab|Enter|Escape)$/.test(key) && !(target instanceof HTMLButtonElement);
  };
}
