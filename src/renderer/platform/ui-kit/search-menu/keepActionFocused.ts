import type { FocusEvent } from 'react';

/** The primitive gives the focus of whatever is in the list to the field. Buttons in the rows need it themselves. */
export function keepActionFocused(event: FocusEvent<HTMLElement> & { preventBaseUIHandler(): void }): void {
  if (event.target.closest('[data-component="search-menu-item-action"]')) event.preventBaseUIHandler();
}
