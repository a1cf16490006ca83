/** Call it when the editor opens, and the function that it returns when the editor closes. */
export function restoreFocusOnClose(editor: HTMLElement): () => void {
  const { ownerDocument: page } = editor;
  const canTakeFocus = (element: Element | null): element is HTMLElement =>
    element instanceof HTMLElement && element !== page.body && element.isConnected;
  let opener = page.activeElement;

  // A menu that opened the editor hands the focus to its button only afterwards.
  const adoptFirstFocus = ({ target }: FocusEvent) => {
    if (target instanceof Element && !editor.contains(target) && !canTakeFocus(opener)) opener = target;
  };
  page.addEventListener('focusin', adoptFirstFocus, { once: true });

  return () => {
    page.removeEventListener('focusin', adoptFirstFocus);
    const focused = page.activeElement;
    const isAdrift = focused === null || focused === page.body || editor.contains(focused);
    if (isAdrift && canTakeFocus(opener)) opener.focus({ preventScroll: true });
  };
}
