const TEXT_FIELD =
  'textarea, input:not([type="checkbox"], [type="radio"], [type="range"], [type="button"], [type="submit"])';

export function focusedTextField(): HTMLElement | null {
  const field = document.activeElement;
  const isField = field instanceof HTMLElement && (field.isContentEditable || field.matches(TEXT_FIELD));
  return isField ? field : null;
}

/** Whether the user has begun to fill the field that has the focus. */
export function isWriting(): boolean {
  const field = focusedTextField();
  return (
    field !== null && (field.isContentEditable ? field.textContent : (field as HTMLInputElement).value) !== ''
  );
}
