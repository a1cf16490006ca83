import { act } from 'react';

/**
 * Puts a text in place of what a field holds, as a browser does when somebody types it. React compares with the value that
 * was set on the element itself, and would take that for no change.
 */
export const typeInto = (field: HTMLInputElement | HTMLTextAreaElement, text: string): Promise<void> =>
  act(async () => {
    Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value')!.set!.call(field, text);
    field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertText' }));
  });
