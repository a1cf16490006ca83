import type { MouseEvent } from 'react';
import type { MenuState } from './menuContext.ts';

/** Told to `onSelect`. A selection whose default is prevented leaves the menu open. */
export interface SelectionEvent {
  readonly defaultPrevented: boolean;
  preventDefault(): void;
}

export type PrimitiveClick = MouseEvent<HTMLElement> & { preventBaseUIHandler(): void };

/** The click handler of a row that does something. */
export const selectWith =
  (menu: MenuState, onSelect: ((event: SelectionEvent) => void) | undefined) => (click: PrimitiveClick) => {
    if (!menu.allowActivation()) {
      click.preventDefault();
      click.preventBaseUIHandler();
      return;
    }
    const selection = createSelection();
    onSelect?.(selection);
    if (selection.defaultPrevented) click.preventBaseUIHandler();
    else menu.noteSelection();
  };

function createSelection(): SelectionEvent {
  let defaultPrevented = false;
  return {
    get defaultPrevented() {
      return defaultPrevented;
    },
    preventDefault() {
      defaultPrevented = true;
    },
  };
}
