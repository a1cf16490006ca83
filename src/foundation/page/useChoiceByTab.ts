import { type KeyboardEvent, useRef } from 'react';

/**
 * For the keys of an open list whose choice is part of a form: as in a select, Tab chooses what was found by typing or by the
 * arrow keys, and goes on. What the list has begun with, or only the mouse lies on, isn't meant. Answers whether it has chosen.
 */
export function useChoiceByTab() {
  const hasSought = useRef(false);
  return ({ key, target }: KeyboardEvent): boolean => {
    if (!(target instanceof HTMLElement) || key === 'Shift') return false;
    const rowId = target.getAttribute('aria-activedescendant');
    const row = rowId ? document.getElementById(rowId) : target.closest<HTMLElement>('[role="option"]');
    const isChosen = key === 'Tab' && hasSought.current && row !== null;
    if (isChosen) row.click();
    // The key that opens the list is pressed on its button.
    hasSought.current = !/^(Tab|Enter|Escape)$/.test(key) && !(target instanceof HTMLButtonElement);
    return isChosen;
  };
}
