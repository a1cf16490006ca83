/** For a button of an input group: one types on in the field. */
export const focusFieldBeside = (button: Element): void =>
  button.closest('.ui-input-group')?.querySelector('input')?.focus();
