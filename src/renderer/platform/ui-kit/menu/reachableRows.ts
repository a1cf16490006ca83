const rowSelector = '[role^="menuitem"]';

/** The rows of one popup, without those of a sheet or a card inside it. */
export const rowsOf = (popup: HTMLElement): HTMLElement[] =>
  [...popup.querySelectorAll<HTMLElement>(rowSelector)].filter((row) => popupOf(row) === popup);

/** A held row says why it can't be used, so it can be reached; a disabled one has nothing to say. */
export const isReachable = (row: HTMLElement): boolean =>
  !row.hasAttribute('data-disabled') && row.checkVisibility({ visibilityProperty: true });

export const popupOf = (element: Element): HTMLElement | null =>
  element.closest<HTMLElement>('[data-menu-popup]');
