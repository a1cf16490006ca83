import type { FocusEvent } from 'react';

/** The primitive moves the focus from anything in the list to the field, but buttons in the rows need it themselves. */
export function keepActionFocused(event: FocusEvent<HTMLElement> & { preventBaseUIHandler(): void }): void {
  if (event.target.closest('[data-component="search-menu-item-action"]')) event.preventBaseUIHandler();
}
