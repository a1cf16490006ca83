/** After a press on a button of an input group, the user goes on typing in the field. */
export const focusFieldBeside = (button: Element): void =>
  button.closest('.ui-input-group')?.querySelector('input')?.focus();
