import { focusedElement } from '../input/focusedElement.ts';

let beforeMenu: WeakRef<HTMLElement> | undefined;

/** Remembers from where menus are opened: an item that asks something goes with its menu. */
export function noteMenuOpeners(): void {
  const note = () => {
    const focused = focusedElement();
    if (focused && !isInMenu(focused)) beforeMenu = new WeakRef(focused);
  };
  document.addEventListener('focusin', note, true);
}

/** What leads to a question that comes up now. Null in another dialog, which keeps the focus by itself. */
export function questionOpener(): HTMLElement | null {
  const focused = focusedElement();
  const opener = focused && isInMenu(focused) ? beforeMenu?.deref() : focused;
  return opener?.closest('[role="dialog"], [role="alertdialog"]') ? null : (opener ?? null);
}

const isInMenu = (element: Element) => element.closest('[role="menu"]') !== null;
