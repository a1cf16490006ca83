import type { MouseEvent } from 'react';
import { focusedTextField } from '../platform/input/isWriting.ts';

/**
 * On a button beside what is read: whoever reads on by the keys means the pages. Amid a message, Enter after such a press
 * would send it, so there the button takes the focus as any other.
 */
export const keepReading = {
  onMouseDown(event: MouseEvent) {
    if (!focusedTextField()) event.preventDefault();
  },
};
