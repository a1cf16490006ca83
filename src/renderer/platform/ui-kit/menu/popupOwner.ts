const popups = '[data-menu-popup], [data-component$="-popup"]';

/**
 * Goes from a popup to what opened it, to the popup around that, and so on, up to the element outside of them all. An
 * element that is in no popup is its own owner. Null where nothing says who opened the popup.
 */
export function resolvePopupOwner(element: Element): Element | null {
  let popup = element.closest(popups);
  if (!popup) return element.closest('[role="menu"], [role="listbox"]') ? null : element;
  for (;;) {
    const opener = openerOf(popup);
    const outer = opener?.closest(popups);
    if (!opener || !outer) return opener;
    popup = outer;
  }
}

/** The element outside of the popup that says that it controls the popup, or the list inside. */
function openerOf(popup: Element): Element | null {
  const ids = new Set([popup.id, popup.querySelector('[role="listbox"]')?.id].filter(Boolean));
  const isOpener = (element: Element) =>
    !popup.contains(element) &&
    element
      .getAttribute('aria-controls')
      ?.split(/\s+/)
      .some((id) => ids.has(id));
  return [...popup.ownerDocument.querySelectorAll('[aria-controls]')].find(isOpener) ?? null;
}
