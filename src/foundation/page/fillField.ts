/**
 * Puts a value in place of what somebody has typed. React compares with the value that was set on the element itself, and
 * would take this for no change.
 */
export function fillField(field: HTMLInputElement, value: string): void {
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, value);
  field.dispatchEvent(new Event('input', { bubbles: true }));
}
