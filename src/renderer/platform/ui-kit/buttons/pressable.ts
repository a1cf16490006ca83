import type { KeyboardEvent, KeyboardEventHandler } from 'react';
import './pressable.css';

/** Marks whatever answers a press as a button does. */
export const pressMark = { 'data-ui-press': '' };

/** Browsers press a button again and again while Enter is held: one press must send one message. */
export function pressOnce<E extends Element>(callers?: KeyboardEventHandler<E>): KeyboardEventHandler<E> {
  return (event: KeyboardEvent<E>) => {
    callers?.(event);
    if (event.key === 'Enter' && event.repeat) event.preventDefault();
  };
}
