const popupSelector = '[data-component$="-popup"]';

/** The element that opened the popup around an element, past every popup in between. */
export function resolvePopupOwner(element: Element): Element | null {
  let popup = element.closest(popupSelector);
  if (!popup) return element.closest('[role="menu"], [role="listbox"]') ? null : element;
  for (;;) {
    const opener = openerOf(popup);
    if (!opener) return null;
    popup = opener.closest(popupSelector);
    if (!popup) return opener;
  }
}

function openerOf(popup: Element): Element | null {
  const ids = [popup.id, popup.querySelector('[role="listbox"]')?.id].filter(Boolean) as string[];
  const selector = ids.map((id) => `[aria-controls~="${id.replaceAll(/["\\]/g, '\\$&')}"]`).join();
  if (!selector) return null;
  const openers = [...popup.ownerDocument.querySelectorAll(selector)];
  return openers.find((opener) => !popup.contains(opener)) ?? null;
}
