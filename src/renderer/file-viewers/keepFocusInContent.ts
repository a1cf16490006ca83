import type { MouseEvent } from 'react';
import { focusedTextField } from '../platform/input/textFields.ts';

/**
 * For buttons beside a file: a press leaves the focus in the file, so that keys still scroll it. A text field does lose
 * the focus, or Enter would send the message in it.
 */
export const keepFocusInContent = {
  onMouseDown(event: MouseEvent) {
    if (!focusedTextField()) event.preventDefault();
  },
};
