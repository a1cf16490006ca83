import type { FocusEvent, MouseEvent } from 'react';

/** The field that lost the focus along with the whole window. */
let leftWithWindow: Element | null = null;
/** What the field held as it was entered, until it is pressed. */
let found: string | null = null;

/** Props of a field that selects all it holds as it is entered. Who only comes back to the window goes on writing. */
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
 * The same for an amount, which is written anew rather than corrected: all of it is still selected after the first press
 * there. Else 75, typed behind a limit of 50, would be 5,075.
 */
export const replaceOnEntry = {
  ...selectOnEntry,
  onMouseUp(event: MouseEvent<HTMLInputElement>) {
    if (event.button !== 0) return;
    const { value, selectionStart, selectionEnd } = event.currentTarget;
    const chosen = (selectionEnd ?? 0) - (selectionStart ?? 0);
    const isPartChosen = chosen > 0 && chosen < value.length;
    if (value === found && !isPartChosen) {
      // Where the press was on selected text, the browser would only now put the caret there.
      event.preventDefault();
      event.currentTarget.select();
    }
    found = null;
  },
};
