const TEXT_FIELD =
  'textarea, input:not([type="checkbox"], [type="radio"], [type="range"], [type="button"], [type="submit"])';

export function focusedTextField(): HTMLElement | null {
  const field = document.activeElement;
  const isField = field instanceof HTMLElement && (field.isContentEditable || field.matches(TEXT_FIELD));
  return isField ? field : null;
}

/** Whether the user has begun to fill the field that has the focus. A frame may hold one, such as a Bot's screen. */
export function isWriting(): boolean {
  if (document.activeElement instanceof HTMLIFrameElement) return true;
  const field = focusedTextField();
  return (
    field !== null && (field.isContentEditable ? field.textContent : (field as HTMLInputElement).value) !== ''
  );
}
