const TEXT_FIELD =
  'textarea, input:not([type="checkbox"], [type="radio"], [type="range"], [type="button"], [type="submit"])';

/** Whether the user has begun to fill the field that has the focus. */
export function isWriting(): boolean {
  const field = document.activeElement;
  if (!(field instanceof HTMLElement)) return false;
  if (field.isContentEditable) return field.textContent !== '';
  return field.matches(TEXT_FIELD) && (field as HTMLInputElement).value !== '';
}
