import type { KeyboardEvent, KeyboardEventHandler, MouseEvent } from 'react';
import './pressable.css';

let lastPressed: WeakRef<Element> | null = null;

/**
 * The first click of a double click may bring another button under the pointer: that of the next row, or the one that
 * confirms. The second click isn't meant for it.
 */
function dropStrayClick(event: MouseEvent): void {
  const { currentTarget, detail: clicks } = event;
  const isStray = clicks === 2 && lastPressed?.deref() !== currentTarget;
  lastPressed = new WeakRef(currentTarget);
  if (!isStray) return;
  event.preventDefault();
  event.stopPropagation();
}

/** For whatever answers a press as a button does. */
export const pressMark = { 'data-ui-press': '', onClickCapture: dropStrayClick };

/** Browsers press a button again and again while Enter is held: one press must send one message. */
export function pressOnce<E extends Element>(callers?: KeyboardEventHandler<E>): KeyboardEventHandler<E> {
  return (event: KeyboardEvent<E>) => {
    callers?.(event);
    if (event.key === 'Enter' && event.repeat) event.preventDefault();
  };
}
