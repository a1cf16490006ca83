import type { FocusEvent } from 'react';

/** The field that lost the focus along with the whole window. */
let leftWithWindow: Element | null = null;

/** Props of a field that selects all it holds as it is entered. Who only comes back to the window goes on writing. */
export const selectOnEntry = {
  onFocus({ currentTarget }: FocusEvent<HTMLInputElement>) {
    if (currentTarget !== leftWithWindow) currentTarget.select();
  },
  onBlur({ currentTarget }: FocusEvent<HTMLInputElement>) {
    leftWithWindow = document.activeElement === currentTarget ? currentTarget : null;
  },
};
