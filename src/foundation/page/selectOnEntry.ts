import type { FocusEvent, MouseEvent } from 'react';

/** The field that lost the focus along with the whole window. */
let leftWithWindow: Element | null = null;
/** The field's value when it got the focus, until it is pressed. */
let found: string | null = null;

/**
 * Props of a field that selects its whole text when it gets the focus. A user who only comes back to the window goes on
 * writing.
 */
export const selectOnEntry = {
  onFocus({ currentTarget }: FocusEvent<HTMLInputElement>) {
    if (currentTarget === leftWithWindow) return;
    found = currentTarget.value;
    currentTarget.select();
  },
  onBlur({ currentTarget }: FocusEvent<HTMLInputElement>) {
    leftWithWindow = document.activeElement === currentTarget ? currentTarget : null;
  },
};

/**
 * The same for an amount, which is written anew rather than corrected: all of it is still selected after the first
 * press there. Else typing 75 after a limit of 50 would make it 5,075.
 */
export const replaceOnEntry = {
  ...selectOnEntry,
  onMouseUp(event: MouseEvent<HTMLInputElement>) {
    if (event.button !== 0) return;
    const { value, selectionStart, selectionEnd } = event.currentTarget;
    const chosen = (selectionEnd ?? 0) - (selectionStart ?? 0);
    const isPartChosen = chosen > 0 && chosen < value.length;
    if (value === found && !isPartChosen) {
      // After a press on selected text, the browser would put the caret there only now.
      event.preventDefault();
      event.currentTarget.select();
    }
    found = null;
  },
};
