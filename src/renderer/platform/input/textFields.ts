const TEXT_FIELD =
  'textarea, input:not([type="checkbox"], [type="radio"], [type="range"], [type="button"], [type="submit"])';
const EDITABLE = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])';

/** Also true within a field. A checkbox or a select counts too. */
export const isEditableField = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest(EDITABLE) !== null;

export const isTextField = (target: EventTarget | null): target is HTMLElement =>
  target instanceof HTMLElement && (target.isContentEditable || target.matches(TEXT_FIELD));

export function focusedTextField(): HTMLElement | null {
  const field = document.activeElement;
  return isTextField(field) ? field : null;
}

/**
 * Whether the user has begun to fill the field that has the focus. A focused frame counts too: it may hold one, such as
 * a Bot's screen.
 */
export function hasBegunTyping(): boolean {
  if (document.activeElement instanceof HTMLIFrameElement) return true;
  const field = focusedTextField();
  return (
    field !== null && (field.isContentEditable ? field.textContent : (field as HTMLInputElement).value) !== ''
  );
}
