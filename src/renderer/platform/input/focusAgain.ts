/** Remembers the caret or the selection of the field that has the focus. The result gives it all of that back. */
export function focusAgain(field: HTMLElement): () => void {
  const { selectionStart = null, selectionEnd = null } = field as Partial<HTMLInputElement>;
  const selection = getSelection();
  const range =
    field.isContentEditable && selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : null;
  return () => {
    field.focus({ preventScroll: true });
    if (document.activeElement !== field) return;
    if (range) {
      selection?.removeAllRanges();
      selection?.addRange(range);
    } else if (selectionStart !== null)
      // Some fields select all they hold as they are entered.
      (field as HTMLInputElement).setSelectionRange(selectionStart, selectionEnd);
  };
}
