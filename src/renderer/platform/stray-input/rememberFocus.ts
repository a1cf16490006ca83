/**
 * Remembers the caret or the selection of the field that has the focus. The returned function restores it, together
 * with the focus.
 */
export function rememberFocus(field: HTMLElement): () => void {
  const { selectionStart = null, selectionEnd = null } = field as Partial<HTMLInputElement>;
  const selection = getSelection();
  const { anchorNode = null, anchorOffset = 0, focusNode = null, focusOffset = 0 } = selection ?? {};
  return () => {
    field.focus({ preventScroll: true });
    if (document.activeElement !== field) return;
    // Some fields select their whole text when they get the focus.
    if (selectionStart !== null) (field as HTMLInputElement).setSelectionRange(selectionStart, selectionEnd);
    // A range would stay behind where the field is moved, as the prompt is when a file opens above it.
    else if (anchorNode && focusNode && field.contains(anchorNode) && field.contains(focusNode))
      selection?.setBaseAndExtent(anchorNode, anchorOffset, focusNode, focusOffset);
  };
}
