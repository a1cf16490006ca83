import type { KeyboardEvent } from 'react';
import { isComposingKey } from '../../input/composingKey.ts';
import { directionalArrowStep } from '../../input/readingDirection.ts';
import { tabbableElements } from '../../input/tabbable.ts';
import { popupOf } from '../menu/reachableRows.ts';
import type { SearchMenuState } from './searchMenuContext.ts';

export type PrimitiveKeyDown<E> = KeyboardEvent<E> & { preventBaseUIHandler(): void };

/** Keys that mean something to the menu as well. */
const menuKeys = ['ArrowDown', 'ArrowUp', 'Home', 'End', 'Enter', 'Escape', 'Tab'];

/** What the field does with a key, before the list hears of it. */
export function handleSearchKey(event: PrimitiveKeyDown<HTMLInputElement>, menu: SearchMenuState): void {
  const { key, nativeEvent, currentTarget: input } = event;
  if (isComposingKey(nativeEvent)) return;
  menu.noteListKeyDown(nativeEvent);
  if (key === 'Tab') return leaveField(event, menu);
  if (event.ctrlKey || event.metaKey || event.altKey) return;
  // While nothing is typed, the primitive would choose the highlighted row on Space.
  if (key === ' ') event.preventBaseUIHandler();

  const step = directionalArrowStep(key);
  if (step !== null && !isCaretAtEdge(input, step)) event.stopPropagation();
  else if (isTaken(key, step, input, menu)) take(event);
  else if (!menuKeys.includes(key) && step === null) event.stopPropagation();
}

/** Whether the key has done something other than moving the highlight or choosing a row. */
function isTaken(key: string, step: number | null, input: HTMLInputElement, menu: SearchMenuState): boolean {
  if (key === 'Escape' && input.value !== '') {
    menu.clearQuery();
    return true;
  }
  if (key === ' ') return menu.row.toggle();
  // The primitive would close the menu when there is nothing to choose.
  if (key === 'Enter') return !menu.row.isAny() || menu.row.openSubmenu('enter');
  return step === 1 && menu.row.openSubmenu('arrow');
}

export function take(event: PrimitiveKeyDown<Element>): void {
  event.preventDefault();
  event.stopPropagation();
  event.preventBaseUIHandler();
}

/** Within the text an arrow moves the caret. */
function isCaretAtEdge({ value, selectionStart, selectionEnd }: HTMLInputElement, step: 1 | -1): boolean {
  const edge = step === 1 ? value.length : 0;
  return selectionStart === edge && selectionEnd === edge;
}

/** On Tab, browsers would stop at the list, since it scrolls. */
function leaveField(event: PrimitiveKeyDown<HTMLInputElement>, menu: SearchMenuState): void {
  const popup = popupOf(event.currentTarget);
  const stops = popup ? tabbableElements(popup).filter((stop) => stop.tabIndex >= 0) : [];
  const next = event.shiftKey ? undefined : stops[stops.indexOf(event.currentTarget) + 1];
  event.stopPropagation();
  event.preventBaseUIHandler();
  if (next) {
    event.preventDefault();
    next.focus();
  } else menu.dismissFromTab();
}
